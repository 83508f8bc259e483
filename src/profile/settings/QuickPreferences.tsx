import { useMutation, useQuery } from '@tanstack/react-query';
import { Globe, Languages, Monitor, Moon, Sun, SunMoon } from 'lucide-react';
import { useStore } from 'zustand';
import { userTimeZone } from '#core/platform/timeZone.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { LocaleStore } from '#shell/i18n/localeStore.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { profileQuery } from '#shell/ownUser.ts';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { NativeSelect } from '#shell/ui/NativeSelect.tsx';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import { TIME_ZONE_OPTIONS, timeZoneMutation } from './timeZones.ts';

/** A control that has no room beside its title moves below it. */
const wrapping = { className: 'flex-wrap py-3', titleClassName: 'whitespace-nowrap', textClassName: 'min-w-fit' };

export function QuickPreferences() {
  const { settings } = useI18n();
  return (
    <ListSection title={settings.quick_preferences}>
      <ListRow {...wrapping} icon={<SunMoon />} title={settings.appearance} trailing={<AppearanceModeSwitch />} />
      <ListRow {...wrapping} icon={<Languages />} title={settings.language} trailing={<LanguageSwitch />} />
      <ListRow {...wrapping} icon={<Globe />} title={settings.timezone} trailing={<TimeZoneSelect />} />
    </ListSection>
  );
}

const appearanceModes = [
  { mode: 'light', Icon: Sun },
  { mode: 'dark', Icon: Moon },
  { mode: 'system', Icon: Monitor },
] as const;

function AppearanceModeSwitch() {
  const { settings } = useI18n();
  const { appearanceMode, setAppearanceMode } = useStore(LocaleStore);
  const choices = appearanceModes.map(({ mode, Icon }) => ({
    value: mode,
    testId: `settings-appearance-${mode}`,
    label: (
      <span className="flex items-center justify-center gap-1">
        <Icon size={14} />
        {settings.themes[mode]}
      </span>
    ),
  }));
  return (
    <SegmentedButtons
      label={settings.appearance}
      testId="settings-appearance-group"
      className="max-w-full max-sm:w-full"
      choices={choices}
      value={appearanceMode}
      onChange={(mode) => {
        if (mode === appearanceMode) return;
        trackEvent('theme_changed', { from: appearanceMode, to: mode });
        setAppearanceMode(mode);
      }}
    />
  );
}

function LanguageSwitch() {
  const { settings } = useI18n();
  const { locale, setLocale } = useStore(LocaleStore);
  const choices = [
    { value: 'zh-CN', label: settings.languages['zh-CN'], testId: 'settings-language-zh' },
    { value: 'en', label: settings.languages.en, testId: 'settings-language-en' },
  ];
  return (
    <SegmentedButtons
      label={settings.language}
      testId="settings-language-group"
      choices={choices}
      value={locale}
      onChange={(language) => {
        if (language === locale) return;
        trackEvent('language_changed', { from: locale, to: language });
        setLocale(language);
      }}
    />
  );
}

function TimeZoneSelect() {
  const { settings } = useI18n();
  const { data: user } = useQuery(profileQuery);
  const change = useMutation(timeZoneMutation);
  const zone = user?.timezone || userTimeZone.get() || (user && 'Asia/Shanghai');
  const isListed = TIME_ZONE_OPTIONS.some(({ value }) => value === zone);
  return (
    <NativeSelect
      aria-label={settings.timezone}
      data-testid="settings-timezone-select"
      value={zone}
      disabled={change.isPending}
      onChange={(event) => change.mutate(event.target.value)}
      className="max-w-full max-sm:grow"
      fieldClassName="md:text-2sm min-h-9 text-base rounded-lg pr-8"
    >
      {zone && !isListed && <option value={zone}>{zone}</option>}
      {TIME_ZONE_OPTIONS.map(({ value, label }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </NativeSelect>
  );
}
