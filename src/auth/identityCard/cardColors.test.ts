import { expect, it } from 'vitest';
import { deriveIdentityCardColors, IDENTITY_CARD_THEME_PRESETS } from './cardColors.ts';

it('derives nine colours from a hue', () =>
  expect(deriveIdentityCardColors(IDENTITY_CARD_THEME_PRESETS[0])).toEqual({
    bg: 'linear-gradient(145deg, hsl(270 50% 9%) 0%, hsl(300 43% 17%) 50%, hsl(270 50% 7%) 100%)',
    glow1: 'radial-gradient(circle, hsl(270 70% 45% / 0.30) 0%, transparent 70%)',
    glow2: 'radial-gradient(circle, hsl(300 55% 50% / 0.18) 0%, transparent 70%)',
    accent: 'hsl(270 70% 64%)',
    accentStr: 'hsl(270 70% 64% / 1)',
    accentDim: 'hsl(270 50% 55% / 0.22)',
    accentBorder: 'hsl(270 50% 55% / 0.38)',
    stripeGrad: 'linear-gradient(90deg, hsl(270 70% 52%), hsl(300 58% 58%))',
    qrFg: 'hsl(270 70% 67%)',
  }));

it('keeps within what a colour can be', () => {
  const { bg, accent } = deriveIdentityCardColors({
    id: '',
    label: '',
    primaryHue: 350,
    saturation: 70,
    bgLightness: 1,
  });
  expect(bg).toBe('linear-gradient(145deg, hsl(350 70% 1%) 0%, hsl(20 60% 9%) 50%, hsl(350 70% 2%) 100%)');
  expect(accent).toBe('hsl(350 80% 56%)');
});
