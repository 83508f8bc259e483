import { useStore } from 'zustand';
import { type Appearance, resolveAppearance } from '#core/appearance/appearance.ts';
import { LocaleStore } from './i18n/localeStore.ts';
import { useMediaQuery } from './navigation/layoutMode.tsx';

/** Light or dark, as the page looks now. */
export function useAppearance(): Appearance {
  const mode = useStore(LocaleStore, (s) => s.appearanceMode);
  const deviceIsDark = useMediaQuery('(prefers-color-scheme: dark)');
  return resolveAppearance(mode, deviceIsDark ? 'dark' : 'light');
}
