import type { IdentityCardColors } from '#auth/identityCard/cardColors.ts';
import type { AdminCardTheme, CardThemeInput } from '#core/api/admin/cardThemes.ts';

export const DEFAULT_SWATCH = '#6b21a8';

const DEFAULT_CARD_THEME_COLORS: IdentityCardColors = {
  bg: 'linear-gradient(145deg, hsl(270 50% 9%) 0%, hsl(300 42% 17%) 50%, hsl(270 50% 7%) 100%)',
  glow1: 'radial-gradient(circle, hsl(270 70% 45% / 0.30) 0%, transparent 70%)',
  glow2: 'radial-gradient(circle, hsl(300 55% 50% / 0.18) 0%, transparent 70%)',
  accent: 'hsl(270 70% 64%)',
  accentStr: 'hsl(270 70% 64% / 1)',
  accentDim: 'hsl(270 50% 55% / 0.22)',
  accentBorder: 'hsl(270 50% 55% / 0.38)',
  stripeGrad: 'linear-gradient(90deg, hsl(270 70% 52%), hsl(300 58% 58%))',
  qrFg: 'hsl(270 70% 67%)',
};

/** Each colour is a field of its own, so that two people can tune one theme. */
export type ThemeForm = Omit<CardThemeInput, 'colors'> & IdentityCardColors;

export const toThemeForm = (theme: Partial<AdminCardTheme> = {}): ThemeForm => ({
  slug: theme.slug ?? '',
  label: theme.label ?? '',
  swatchColor: theme.swatchColor ?? DEFAULT_SWATCH,
  isActive: theme.isActive ?? true,
  sortOrder: theme.sortOrder ?? 0,
  ...(theme.colors ?? DEFAULT_CARD_THEME_COLORS),
});

export const toThemeInput = ({
  slug,
  label,
  swatchColor,
  isActive,
  sortOrder,
  ...colors
}: ThemeForm): CardThemeInput => ({ slug, label, colors, swatchColor, isActive, sortOrder });
