import { Circle, CircleCheck, Type } from 'lucide-react';
import { useStore } from 'zustand';
import { fontFamilyCatalog, themeStyleCatalog } from '#core/appearance/appearance.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';

const marker = (isChosen: boolean) =>
  isChosen ? (
    <CircleCheck className="text-accent size-5 shrink-0" />
  ) : (
    <Circle className="text-faint size-5 shrink-0" />
  );

export function SettingsThemePage() {
  const { settings } = useI18n();
  const { themeStyle, fontFamily, setThemeStyle, setFontFamily } = useStore(LocaleStore);
  return (
    <StackPage
      title={settings.theme_settings}
      headerTestId="settings-theme-header-title"
      backButtonTestId="settings-theme-btn-back"
      contentTestId="settings-theme-page"
    >
      <ListSection title={settings.theme_style_section}>
        {themeStyleCatalog.map(({ id, label, shortDescription, previewAccent }) => (
          <ListRow
            key={id}
            testId={`settings-theme-style-${id}`}
            icon={<span className="rounded-sm" style={{ background: previewAccent }} />}
            title={label}
            subtitle={shortDescription}
            pressed={id === themeStyle}
            trailing={marker(id === themeStyle)}
            onClick={() => setThemeStyle(id)}
          />
        ))}
      </ListSection>
      <ListSection title={settings.theme_font_section}>
        {fontFamilyCatalog.map(({ id, label, shortDescription }) => (
          <ListRow
            key={id}
            testId={`settings-theme-font-${id}`}
            icon={<Type />}
            title={label}
            subtitle={shortDescription}
            pressed={id === fontFamily}
            trailing={marker(id === fontFamily)}
            onClick={() => setFontFamily(id)}
          />
        ))}
      </ListSection>
    </StackPage>
  );
}
