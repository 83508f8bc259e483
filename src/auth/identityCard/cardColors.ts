/** CSS colours and gradients. The card itself paints neither `accent` nor `accentStr`; every set of colours has them. */
export interface IdentityCardColors {
  bg: string;
  glow1: string;
  glow2: string;
  accent: string;
  accentStr: string;
  accentDim: string;
  accentBorder: string;
  stripeGrad: string;
  qrFg: string;
}

/** A theme that the service keeps. */
export interface IdentityCardTheme {
  id: string;
  slug: string;
  label: string;
  swatchColor: string;
  colors: IdentityCardColors;
  isActive: boolean;
  sortOrder: number;
}

export interface IdentityCardThemePreset {
  id: string;
  label: string;
  primaryHue: number;
  secondaryHue?: number;
  /** Per cent. */
  saturation?: number;
  /** Per cent. */
  bgLightness?: number;
}

/** Drafts keep a theme by its place here: add new ones at the end. */
export const IDENTITY_CARD_THEME_PRESETS: readonly [IdentityCardThemePreset, ...IdentityCardThemePreset[]] = [
  { id: 'violet', label: '星紫', primaryHue: 270, secondaryHue: 300 },
  { id: 'navy', label: '深蓝', primaryHue: 220, secondaryHue: 250 },
  { id: 'cyan', label: '青蓝', primaryHue: 195, secondaryHue: 220 },
  { id: 'green', label: '翠绿', primaryHue: 160, secondaryHue: 185 },
  { id: 'amber', label: '琥珀', primaryHue: 35, secondaryHue: 15 },
  { id: 'dusk', label: '日暮', primaryHue: 15, secondaryHue: 340 },
  { id: 'rose', label: '玫红', primaryHue: 340, secondaryHue: 310 },
  { id: 'pink', label: '粉紫', primaryHue: 310, secondaryHue: 270 },
  { id: 'red', label: '赤红', primaryHue: 0, secondaryHue: 25 },
  { id: 'jade', label: '碧玉', primaryHue: 180, secondaryHue: 160 },
  { id: 'black', label: '墨黑', primaryHue: 260, saturation: 8, bgLightness: 4 },
  { id: 'charcoal', label: '深炭', primaryHue: 220, saturation: 12, bgLightness: 11 },
  { id: 'silver', label: '银灰', primaryHue: 220, saturation: 6, bgLightness: 22 },
  { id: 'chalk', label: '米白', primaryHue: 40, saturation: 6, bgLightness: 30 },
];

export function deriveIdentityCardColors(preset: IdentityCardThemePreset): IdentityCardColors {
  const { primaryHue: hue, saturation = 50, bgLightness: lightness = 9 } = preset;
  const hue2 = (preset.secondaryHue ?? hue + 30) % 360;
  const vivid = Math.min(saturation + 20, 80);
  const soft = Math.round((saturation * 85) / 100);
  return {
    bg: `linear-gradient(145deg, hsl(${hue} ${saturation}% ${lightness}%) 0%, hsl(${hue2} ${soft}% ${lightness + 8}%) 50%, hsl(${hue} ${saturation}% ${Math.max(lightness - 2, 2)}%) 100%)`,
    glow1: `radial-gradient(circle, hsl(${hue} ${vivid}% 45% / 0.30) 0%, transparent 70%)`,
    glow2: `radial-gradient(circle, hsl(${hue2} ${saturation + 5}% 50% / 0.18) 0%, transparent 70%)`,
    accent: `hsl(${hue} ${vivid}% ${lightness + 55}%)`,
    accentStr: `hsl(${hue} ${vivid}% ${lightness + 55}% / 1)`,
    accentDim: `hsl(${hue} ${saturation}% 55% / 0.22)`,
    accentBorder: `hsl(${hue} ${saturation}% 55% / 0.38)`,
    stripeGrad: `linear-gradient(90deg, hsl(${hue} ${vivid}% 52%), hsl(${hue2} ${saturation + 8}% 58%))`,
    qrFg: `hsl(${hue} ${vivid}% ${lightness + 58}%)`,
  };
}
