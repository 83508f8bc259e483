import {
  type AppearanceMode,
  DEFAULT_APPEARANCE_MODE,
  DEFAULT_FONT_FAMILY,
  DEFAULT_THEME_STYLE,
  type FontFamily,
  getThemeDefinition,
  normalizeAppearanceMode,
  normalizeFontFamily,
  resolveAppearance,
  resolveThemeId,
  resolveThemeStyle,
  type ThemeId,
  type ThemeStyle,
  themeIdForAppearance,
} from '#core/appearance/appearance.ts';
import { persistedStore } from '#core/device/persistedStore.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { type Loose, textOrNull } from '#core/lib/read.ts';

interface LocaleState {
  /** "zh-CN" or "en"; an old record may hold another, which reads Chinese. */
  locale: string;
  appearanceMode: AppearanceMode;
  fontFamily: FontFamily;
  /** Follows from the appearance mode. */
  theme: ThemeId;
  themeStyle: ThemeStyle;
  setLocale: (locale: string) => void;
  setAppearanceMode: (mode: AppearanceMode) => void;
  setFontFamily: (font: FontFamily) => void;
  setThemeStyle: (style: ThemeStyle) => void;
  /** Takes theme ids of earlier releases too. */
  setTheme: (theme: string) => void;
}

function detectInitialLocale(): 'zh-CN' | 'en' {
  if (typeof navigator === 'undefined') return 'zh-CN';
  return (navigator.language ?? '').startsWith('zh') ? 'zh-CN' : 'en';
}

const themeFor = (mode: AppearanceMode): ThemeId => themeIdForAppearance(resolveAppearance(mode));

function mergePersistedLocaleState(stored: Loose) {
  const appearanceMode = normalizeAppearanceMode(stored.appearanceMode, stored.theme);
  return {
    locale: textOrNull(stored.locale) ?? detectInitialLocale(),
    appearanceMode,
    fontFamily: normalizeFontFamily(stored.fontFamily),
    theme: themeFor(appearanceMode),
    themeStyle: resolveThemeStyle(stored.themeStyle, stored.theme, stored.designSystem),
  };
}

/** How the application looks and speaks on this device, whoever is signed in. */
export const LocaleStore = persistedStore<LocaleState>(
  (set) => ({
    locale: detectInitialLocale(),
    appearanceMode: DEFAULT_APPEARANCE_MODE,
    fontFamily: DEFAULT_FONT_FAMILY,
    theme: themeFor(DEFAULT_APPEARANCE_MODE),
    themeStyle: DEFAULT_THEME_STYLE,
    setLocale: (locale) => set({ locale }),
    setAppearanceMode: (appearanceMode) => set({ appearanceMode, theme: themeFor(appearanceMode) }),
    setFontFamily: (fontFamily) => set({ fontFamily }),
    setThemeStyle: (themeStyle) => set({ themeStyle }),
    setTheme(id) {
      const theme = resolveThemeId(id);
      set({ theme, appearanceMode: getThemeDefinition(theme).appearance });
    },
  }),
  {
    key: storageKeys.localeStore,
    // The start of the page reads the record before any other store is there.
    storage: () => localStorage,
    keep: ({ appearanceMode, fontFamily, locale, theme, themeStyle }) => ({
      appearanceMode,
      fontFamily,
      locale,
      theme,
      themeStyle,
    }),
    writesEveryChange: true,
    syncsTabs: true,
    restore: mergePersistedLocaleState,
  },
);
