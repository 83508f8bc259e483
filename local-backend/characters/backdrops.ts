import type { Dice } from './dice.ts';

/** Backdrops are drawn around the face at (0, 0), far enough out for the widest and the tallest image. */
export interface Backdrop {
  /** The sky, from top to bottom. */
  colors: [string, string];
  scenery: string;
}

const repeat = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('');

const disc = (x: number, y: number, radius: number, color: string, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${color}" opacity="${opacity}"/>`;

const specks = (dice: Dice, color: string) =>
  repeat(90, () =>
    disc(dice.between(-130, 130), dice.between(-130, 130), dice.between(3, 11) / 10, color, dice.between(3, 9) / 10),
  );

const ridge = (dice: Dice, base: number, color: string) =>
  `<path fill="${color}" d="M-140 150${repeat(9, (i) => `L${i * 35 - 140} ${base - dice.between(0, 12) - (i % 2) * 14}`)}V150Z"/>`;

const eitherSide = (dice: Dice) => dice.pick([-1, 1]) * dice.between(42, 52);

const backdrops: Readonly<Record<string, (dice: Dice) => Backdrop>> = {
  'warm-flat': (dice) => ({
    colors: ['#fbe7c6', '#dd9a52'],
    scenery: `<g transform="translate(${eitherSide(dice)} -20)"><path fill="#fff3dc" stroke="#b5763f" stroke-width="2" d="M-15 26V-10a15 15 0 0 1 30 0V26ZM0-25V26M-15 2H15"/></g>`,
  }),
  'deep-night': (dice) => ({
    colors: ['#1b3a63', '#0a1428'],
    scenery: `<path fill="#bfe3ff" opacity=".13" d="M-8-140H12L62 150H-58Z"/>${specks(dice, '#bfe3ff')}`,
  }),
  'high-morning': (dice) => ({
    colors: ['#a9d4ee', '#fdeedd'],
    scenery: disc(eitherSide(dice), -34, 10, '#fffaf0') + ridge(dice, 30, '#a9c0d6') + ridge(dice, 52, '#7d9bb3'),
  }),
  'old-ticket': (dice) => ({
    colors: ['#f1e4c3', '#e6d3a6'],
    scenery:
      disc(dice.between(-6, 6), -2, 46, '#c8553d') +
      repeat(14, (i) => `<path stroke="#28485c" stroke-width="1.4" d="M-140 ${30 + i * 8}H140"/>`),
  }),
  'lamp-story'(dice) {
    const x = eitherSide(dice);
    const glow = repeat(4, (i) => disc(x, 8, 12 + i * 15, '#ffc86b', 0.13));
    const lamp = `<path fill="#ffe2a3" stroke="#2b2140" stroke-width="1.5" d="M${x}-140V0h-4l-2 16h12l-2-16h-4"/>`;
    return { colors: ['#3a2f5b', '#5b3f55'], scenery: specks(dice, '#f6e3b4') + glow + lamp };
  },
  'cloth-sample': (dice) => ({
    colors: ['#e9dcc5', '#e9dcc5'],
    scenery: repeat(64, (i) => {
      const cloth = dice.pick(['#d9a441', '#7f9c96', '#c9745b', '#e9dcc5', '#8093b3']);
      const place = `x="${(i % 8) * 35 - 140}" y="${Math.floor(i / 8) * 35 - 140}"`;
      return `<rect ${place} width="35" height="35" fill="${cloth}" stroke="#fffaf0" stroke-dasharray="2 2"/>`;
    }),
  }),
};

function plainBackdrop(dice: Dice, hue: number): Backdrop {
  return {
    colors: [`hsl(${hue} 48% 88%)`, `hsl(${hue + 30} 38% 68%)`],
    scenery: repeat(12, () => disc(dice.between(-120, 120), dice.between(-120, 120), dice.between(8, 30), '#fff', 0.2)),
  };
}

/** A style that has no scenery of its own gets a plain backdrop in this hue. */
export function drawBackdrop(dice: Dice, styleKey: string, hue: number): Backdrop {
  const draw = Object.hasOwn(backdrops, styleKey) ? backdrops[styleKey] : undefined;
  return draw ? draw(dice) : plainBackdrop(dice, hue);
}
