interface Hues {
  slug: string;
  label: string;
  hue: number;
  second?: number;
  saturation?: number;
  lightness?: number;
}

const themes: readonly Hues[] = [
  { slug: 'violet', label: '星紫', hue: 270, second: 300 },
  { slug: 'navy', label: '深蓝', hue: 220, second: 250 },
  { slug: 'cyan', label: '青蓝', hue: 195, second: 220 },
  { slug: 'green', label: '翠绿', hue: 160, second: 185 },
  { slug: 'amber', label: '琥珀', hue: 35, second: 15 },
  { slug: 'dusk', label: '日暮', hue: 15, second: 340 },
  { slug: 'rose', label: '玫红', hue: 340, second: 310 },
  { slug: 'pink', label: '粉紫', hue: 310, second: 270 },
  { slug: 'red', label: '赤红', hue: 0, second: 25 },
  { slug: 'jade', label: '碧玉', hue: 180, second: 160 },
  { slug: 'black', label: '墨黑', hue: 260, saturation: 8, lightness: 4 },
  { slug: 'charcoal', label: '深炭', hue: 220, saturation: 12, lightness: 11 },
  { slug: 'silver', label: '银灰', hue: 220, saturation: 6, lightness: 22 },
  { slug: 'chalk', label: '米白', hue: 40, saturation: 6, lightness: 30 },
];

/** The looks that an identity card can take. */
export const identityCardThemes = themes.map(
  ({ slug, label, hue: h, second, saturation: s = 50, lightness: l = 9 }, i) => {
    const h2 = second ?? (h + 30) % 360;
    const v = Math.min(s + 20, 80);
    return {
      id: slug,
      slug,
      label,
      isActive: true,
      sortOrder: i,
      swatchColor: `hsl(${h} ${s}% ${l + 22}%)`,
      colors: {
        bg: `linear-gradient(145deg, hsl(${h} ${s}% ${l}%) 0%, hsl(${h2} ${Math.round(s * 0.85)}% ${l + 8}%) 50%, hsl(${h} ${s}% ${Math.max(l - 2, 2)}%) 100%)`,
        glow1: `radial-gradient(circle, hsl(${h} ${v}% 45% / 0.30) 0%, transparent 70%)`,
        glow2: `radial-gradient(circle, hsl(${h2} ${s + 5}% 50% / 0.18) 0%, transparent 70%)`,
        accent: `hsl(${h} ${v}% ${l + 55}%)`,
        accentStr: `hsl(${h} ${v}% ${l + 55}% / 1)`,
        accentDim: `hsl(${h} ${s}% 55% / 0.22)`,
        accentBorder: `hsl(${h} ${s}% 55% / 0.38)`,
        stripeGrad: `linear-gradient(90deg, hsl(${h} ${v}% 52%), hsl(${h2} ${s + 8}% 58%))`,
        qrFg: `hsl(${h} ${v}% ${l + 58}%)`,
      },
    };
  },
);
