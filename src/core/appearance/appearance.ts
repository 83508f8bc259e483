import { asText, localValue } from '#core/device/localValue.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { loadOnce } from '#core/lib/async.ts';
import { isRecord, oneOf, parseJson } from '#core/lib/read.ts';
import { logger } from '#core/platform/logger.ts';

const appearanceModes = ['light', 'dark', 'system'] as const;
export type AppearanceMode = (typeof appearanceModes)[number];
/** What is on screen: the device has decided for "system". */
export type Appearance = Exclude<AppearanceMode, 'system'>;

export const themeCatalog = [
  { id: 'coral-spring', label: '默认浅色', appearance: 'light' },
  { id: 'coral-night', label: '默认深色', appearance: 'dark' },
] as const;
export type ThemeId = (typeof themeCatalog)[number]['id'];

export const themeStyleCatalog = [
  {
    id: 'default',
    label: '默认风格',
    shortDescription: '沿用当前产品基础视觉',
    previewAccent: 'linear-gradient(135deg, #f4f5f7 0%, #9ca3af 100%)',
  },
  {
    id: 'soft-pink',
    label: '柔粉风格',
    shortDescription: '柔和粉色 token 与背景纹理',
    previewAccent: 'linear-gradient(135deg, #ff6aa2 0%, #b86cff 100%)',
  },
] as const;
export type ThemeStyle = (typeof themeStyleCatalog)[number]['id'];

export const fontFamilyCatalog = [
  { id: 'system', label: '系统默认', shortDescription: '跟随平台默认无衬线字体', cssClassName: 'theme-font-system' },
  { id: 'rounded', label: '圆润', shortDescription: '更柔和的系统圆体优先', cssClassName: 'theme-font-rounded' },
  { id: 'serif', label: '衬线', shortDescription: '适合长文阅读的衬线字体', cssClassName: 'theme-font-serif' },
  { id: 'mono', label: '等宽', shortDescription: '适合代码与技术内容', cssClassName: 'theme-font-mono' },
] as const;
export type FontFamily = (typeof fontFamilyCatalog)[number]['id'];

export const DEFAULT_APPEARANCE_MODE = 'system' satisfies AppearanceMode;
export const DEFAULT_THEME_STYLE = 'default' satisfies ThemeStyle;
export const DEFAULT_FONT_FAMILY = 'system' satisfies FontFamily;

// Earlier releases had more themes; stored choices may still name them. index.html knows the dark ones too.
const legacyDarkThemes: unknown[] = [
  'cursor-blue',
  'aurora-green',
  'amber-glow',
  'rose-dusk',
  'coral-night',
  'dream-night',
  'starry-night',
];
const legacyPink = 'soft-pink';

interface AppearanceChoice {
  appearanceMode: AppearanceMode;
  fontFamily: FontFamily;
  themeStyle: ThemeStyle;
}

interface AppearanceState extends AppearanceChoice {
  appearance: Appearance;
  theme: ThemeId;
}

/** The entry with this id, else the first, which is the default. */
const entryOf = <T extends { id: string }>(catalog: readonly T[], id: unknown): T =>
  catalog.find((entry) => entry.id === id) ?? (catalog[0] as T);

export function getSystemAppearance(): Appearance {
  if (typeof window === 'undefined' || !('matchMedia' in window)) return 'light';
  return window.matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}

export const resolveAppearance = (mode: AppearanceMode, system = getSystemAppearance()): Appearance =>
  mode === 'system' ? system : mode;

export const themeIdForAppearance = (appearance: Appearance): ThemeId =>
  appearance === 'dark' ? 'coral-night' : 'coral-spring';

export const resolveThemeId = (id: unknown): ThemeId =>
  themeIdForAppearance(legacyDarkThemes.includes(id) ? 'dark' : 'light');

export const getThemeDefinition = (id: unknown) => entryOf(themeCatalog, resolveThemeId(id));
export const getThemeStyleDefinition = (style: unknown) => entryOf(themeStyleCatalog, style);
export const getFontFamilyDefinition = (font: unknown) => entryOf(fontFamilyCatalog, font);

export function normalizeAppearanceMode(mode: unknown, legacyTheme?: unknown): AppearanceMode {
  const implied = legacyTheme ? getThemeDefinition(legacyTheme).appearance : DEFAULT_APPEARANCE_MODE;
  return oneOf(appearanceModes, mode, implied);
}

export function resolveThemeStyle(style: unknown, legacyTheme?: unknown, legacyDesignSystem?: unknown): ThemeStyle {
  const wasPink = legacyTheme === legacyPink || legacyDesignSystem === legacyPink;
  return themeStyleCatalog.find(({ id }) => id === style)?.id ?? (wasPink ? 'soft-pink' : DEFAULT_THEME_STYLE);
}

export const normalizeFontFamily = (font: unknown): FontFamily => getFontFamilyDefinition(font).id;

export const isSoftPinkStyle = (style: unknown): boolean => getThemeStyleDefinition(style).id === 'soft-pink';

const loadSheet = loadOnce(() => import('./soft-pink.css'));

/** The style's own sheet, loaded when it is first chosen. Without it the default look stays. */
export async function loadSoftPinkStyles(): Promise<void> {
  try {
    await loadSheet();
  } catch (error) {
    logger.warn('Cannot load the soft pink style', error);
  }
}

/** The stored choice, whichever release wrote it; the defaults without a readable one. */
export function parsePersistedAppearance(
  stored: string | null | undefined,
  system = getSystemAppearance(),
): AppearanceState {
  const record = parseJson(stored);
  const state = isRecord(record) && isRecord(record.state) ? record.state : {};
  const appearanceMode = normalizeAppearanceMode(state.appearanceMode, state.theme);
  const appearance = resolveAppearance(appearanceMode, system);
  return {
    appearance,
    appearanceMode,
    fontFamily: normalizeFontFamily(state.fontFamily),
    theme: themeIdForAppearance(appearance),
    themeStyle: resolveThemeStyle(state.themeStyle, state.theme, state.designSystem),
  };
}

const storedRecord = localValue(storageKeys.localeStore, asText, null);

export const readPersistedAppearance = (): AppearanceState => parsePersistedAppearance(storedRecord.get());

const themeClasses = [
  'theme-light',
  'theme-dark',
  ...themeStyleCatalog.map(({ id }) => `theme-style-${id}`),
  ...fontFamilyCatalog.map(({ cssClassName }) => cssClassName),
  `theme-${legacyPink}`,
];

/** Writes the choice onto the root element, where the style sheets look for it. */
export function applyDocumentAppearance(
  { appearanceMode, fontFamily, themeStyle }: AppearanceChoice,
  root = document.documentElement,
  system = getSystemAppearance(),
): void {
  const effective = resolveAppearance(appearanceMode, system);
  root.classList.remove(...themeClasses);
  root.classList.add(
    `theme-${effective}`,
    `theme-style-${themeStyle}`,
    getFontFamilyDefinition(fontFamily).cssClassName,
  );
  Object.assign(root.dataset, {
    appearanceMode,
    effectiveAppearance: effective,
    themeStyle,
    fontFamily,
    theme: themeStyle,
  });
  delete root.dataset.designSystem;
}

/** Applies the stored choice before the first paint. */
export function bootAppearance(): AppearanceState {
  const state = readPersistedAppearance();
  if (typeof document !== 'undefined') applyDocumentAppearance(state);
  return state;
}
