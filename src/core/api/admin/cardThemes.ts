import { text } from '#core/lib/read.ts';
import { amount, flag, recordOrNull, shape } from '#core/lib/shape.ts';
import { readCardColors } from '../cardThemes.ts';

export const readAdminCardTheme = shape({
  id: text,
  slug: text,
  label: text,
  swatchColor: text,
  colors: recordOrNull(readCardColors),
  isActive: flag,
  sortOrder: amount,
});
export type AdminCardTheme = ReturnType<typeof readAdminCardTheme>;
export type CardThemeInput = Omit<AdminCardTheme, 'id'>;
