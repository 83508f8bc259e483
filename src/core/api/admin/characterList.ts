import { nonEmptyText, text } from '#core/lib/read.ts';
import { recordOrNull, shape } from '#core/lib/shape.ts';

export const readAdminCharacterRow = shape({
  id: text,
  name: text,
  avatarUrl: nonEmptyText,
  world: recordOrNull(shape({ id: text, name: text })),
});
export type AdminCharacterRow = ReturnType<typeof readAdminCharacterRow>;
