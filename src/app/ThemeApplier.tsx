import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { applyDocumentAppearance, isSoftPinkStyle, loadSoftPinkStyles } from '#core/appearance/appearance.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';

/** Keeps the document in the chosen look, and in step with the device while that decides between light and dark. */
export function ThemeApplier({ children }: { children?: ReactNode }) {
  const appearanceMode = useStore(LocaleStore, (s) => s.appearanceMode);
  const fontFamily = useStore(LocaleStore, (s) => s.fontFamily);
  const themeStyle = useStore(LocaleStore, (s) => s.themeStyle);

  useEffect(() => {
    const apply = () => {
      applyDocumentAppearance({ appearanceMode, fontFamily, themeStyle });
      if (isSoftPinkStyle(themeStyle)) void loadSoftPinkStyles();
    };
    apply();
    if (appearanceMode !== 'system') return;
    const deviceIsDark = window.matchMedia('(prefers-color-scheme: dark)');
    deviceIsDark.addEventListener('change', apply);
    return () => deviceIsDark.removeEventListener('change', apply);
  }, [appearanceMode, fontFamily, themeStyle]);

  return children;
}
