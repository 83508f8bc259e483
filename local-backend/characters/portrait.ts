import { drawBackdrop } from './backdrops.ts';
import { Dice } from './dice.ts';

/** Stands in for an image model: a flat portrait that heeds a few words of the prompt. No text gets into the SVG. */

const INK = '#3a2a26';
/** How much of the drawing's plane the shorter side of an image shows. */
const SHORT_SIDE = 140;
const PIXELS_PER_UNIT = 7;

const hairColorWords: readonly [RegExp, string][] = [
  [/黑色?[短长卷直]?发|black hair/i, '#26222a'],
  [/[银白灰]色?[短长卷直]?发|(silver|white|gr[ae]y) hair/i, '#dcdde3'],
  [/金色?[短长卷直]?发|blond/i, '#e2b95f'],
  [/红色?[短长卷直]?发|red hair/i, '#b04a2e'],
  [/[棕栗]色?[短长卷直]?发|brown hair/i, '#6b4630'],
];

/** What lies behind the head. */
const shortHair = [
  'M-22 2C-28-38 28-38 22 2Z',
  'M-21 4-25-12-20-15-19-26-10-26-3-33 4-28 14-30 17-22 24-19 21 4Z',
] as const;
const longHair = [
  'M-24-6C-26-38 26-38 24-6C26 14 32 34 27 50H-27C-32 34-26 14-24-6Z',
  'M-25-4C-27-38 27-38 25-4C28 10 28 22 19 25H-19C-28 22-28 10-25-4Z',
  'M-23 6C-28-20-18-28-8-29C-13-44 13-44 8-29C18-28 28-20 23 6Z',
] as const;
const fringes = [
  'M-21 3C-25-34 25-34 21 3C18-6 15-11 4-14C-7-13-16-9-21 3Z',
  'M-21 4C-25-34 25-34 21 4C16-6 6-9 0-18C-6-9-16-6-21 4Z',
  'M-21 0C-24-34 24-34 21 0L17-10 11-8 7-13 0-8-6-13-12-8-17-11Z',
] as const;
const eyes = [
  `<path d="M-11.5 2q3.5-4 7 0M4.5 2q3.5-4 7 0"/>`,
  `<path stroke-width="3.6" d="M-8 .5v1.2M8 .5v1.2"/>`,
  `<path d="M-11.5 0h7M4.5 0h7"/><path stroke-width="3" d="M-7.5 1.4v.3M8.5 1.4v.3"/>`,
] as const;
const mouths = ['M-5 12.5q5 4 10 0', 'M-3 13.5q3 1.5 6 0', 'M-4 13.5q5 2 8-1.5'] as const;
const collars = ['M-10 30 0 39 10 30 15 37 7 45 0 39-7 45-15 37Z', 'M-11 27H11L14 39Q0 46-14 39Z'] as const;
const GLASSES = `<g stroke-width="1.1"><circle cx="-8" cy="1" r="6"/><circle cx="8" cy="1" r="6"/><path d="M-2 0h4"/></g>`;

function hairShapesFor(prompt: string) {
  if (/短发|short hair/i.test(prompt)) return shortHair;
  if (/长发|long hair|女性/i.test(prompt)) return longHair;
  return /男性/.test(prompt) ? shortHair : ([...shortHair, ...longHair] as const);
}

function drawFigure(dice: Dice, prompt: string): string {
  const skin = dice.pick(['#f7dcc8', '#f5d0b5', '#e8b894', '#c98f66']);
  const namedHair = hairColorWords.find(([words]) => words.test(prompt))?.[1];
  const hair = namedHair ?? dice.pick(['#26222a', '#3b2a26', '#6b4630', '#39435c']);
  const clothes = `hsl(${dice.between(0, 359)} 32% ${dice.between(34, 52)}%)`;
  return `
    <path fill="${hair}" d="${dice.pick<string>(hairShapesFor(prompt))}"/>
    <path fill="${clothes}" d="M-54 150C-56 90-54 54-40 45C-30 39-14 38-9 29H9C14 38 30 39 40 45C54 54 56 90 54 150Z"/>
    <path fill="${skin}" d="M-8 14H8V30C8 41-8 41-8 30Z"/>
    <path fill="#0000001c" d="M-8 19H8V25C3 30-3 30-8 25Z"/>
    <path fill="#f6f1e7" d="${dice.pick(collars)}"/>
    <g fill="${skin}">
      <ellipse cx="-20" cy="2" rx="3.5" ry="5.5"/><ellipse cx="20" cy="2" rx="3.5" ry="5.5"/>
      <path d="M-20-4C-20-30 20-30 20-4C20 15 11 24 0 24S-20 15-20-4Z"/>
    </g>
    <g fill="#e2806a" opacity=".28"><circle cx="-12" cy="9" r="4"/><circle cx="12" cy="9" r="4"/></g>
    <g fill="none" stroke="${INK}" stroke-width="1.6" stroke-linecap="round">
      ${dice.pick(eyes)}
      <path d="M-12-6q4-2.5 8-1M4-7q4-1.5 8 1${dice.pick(mouths)}"/>
      <path opacity=".25" d="M0 4q2 3-1 4"/>
      ${/眼镜|glasses/i.test(prompt) ? GLASSES : ''}
    </g>
    <path fill="${hair}" d="${dice.pick(fringes)}"/>`;
}

interface PortraitOrder {
  prompt: string;
  styleKey: string | undefined;
  /** Width divided by height. */
  aspectRatio: number;
  /** Tells apart the images of one prompt. */
  variation: string;
}

/** The portrait as SVG. */
export function drawPortrait({ prompt, styleKey = '', aspectRatio, variation }: PortraitOrder): string {
  const dice = new Dice(`${prompt} ${variation}`);
  const hue = new Dice(styleKey || prompt).between(0, 359);
  const { colors, scenery } = drawBackdrop(dice, styleKey, hue);
  const width = Math.round(SHORT_SIDE * Math.max(1, aspectRatio));
  const height = Math.round(SHORT_SIDE / Math.min(1, aspectRatio));
  const [left, top] = [-width / 2, -height * 0.44];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width * PIXELS_PER_UNIT}" height="${height * PIXELS_PER_UNIT}" viewBox="${left} ${top} ${width} ${height}">
    <linearGradient id="sky" x2="0" y2="1"><stop stop-color="${colors[0]}"/><stop offset="1" stop-color="${colors[1]}"/></linearGradient>
    <rect x="${left}" y="${top}" width="${width}" height="${height}" fill="url(#sky)"/>
    ${scenery}
    <g transform="rotate(${dice.between(-3, 3)} 0 40)">${drawFigure(dice, prompt)}</g>
  </svg>`;
}
