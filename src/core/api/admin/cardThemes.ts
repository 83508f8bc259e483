import { text } from '#core/lib/read.ts';
import { amount, flag, recordOrNull, shape } from '#core/lib/shape.ts';

const readColors = shape({
  bg: text,
  glow1: text,
  glow2: text,
  accent: text,
  accentStr: text,
  accentDim: text,
  accentBorder: text,
  stripeGrad: text,
  qrFg: text,
});

export const readAdminCardTheme = shape({
  id: text,
  slug: text,
  label: text,
  swatchColor: text,
  colors: recordOrNull(readColors),
  isActive: flag,
  sortOrder: amount,
});
export type AdminCardTheme = ReturnType<typeof readAdminCardTheme>;
export type CardThemeInput = Omit<AdminCardTheme, 'id'>;
