import { text } from '#core/lib/read.ts';
import { numberOrZero, flag, recordOrNull, shape } from '#core/lib/shape.ts';
import { readCardColors } from '../cardThemes.ts';

export const readAdminCardTheme = shape({
  id: text,
  slug: text,
  label: text,
  swatchColor: text,
  colors: recordOrNull(readCardColors),
  isActive: flag,
  sortOrder: numberOrZero,
});
export type AdminCardTheme = ReturnType<typeof readAdminCardTheme>;
export type CardThemeInput = Omit<AdminCardTheme, 'id'>;
