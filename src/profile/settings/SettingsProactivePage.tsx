import { useMutation, useQuery } from '@tanstack/react-query';
import type { PushPreferences } from '#core/api/settings.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { ListRow, SwitchRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { SettingsActionButton } from '#shell/ui/SettingsActionButton.tsx';
import { MuteDurationPicker } from './MuteDurationPicker.tsx';
import {
  changePreferencesMutation,
  friendsQuery,
  pushPreferencesQuery,
  restoreCharacterMutation,
} from './proactiveQueries.ts';
import { SectionNote } from './SectionNote.tsx';

export function SettingsProactivePage() {
  const { proactive } = useI18n();
  const navigation = useStackNavigation();
  const query = useQuery(pushPreferencesQuery);
  const { mutate: change } = useMutation(changePreferencesMutation);
  const { mutate: restore } = useMutation(restoreCharacterMutation);
  return (
    <StackPage
      title={proactive.title}
      headerTestId="settings-proactive-header-title"
      backButtonTestId="settings-proactive-btn-back"
      showDesktopHeader
      onBack={() => navigation.back({ fallbackPath: paths.settings })}
    >
      <QueryState query={query} errorTitle="加载失败，请返回重试">
        {(prefs) => (
          <>
            <ListSection title="全局控制">
              <SwitchRow
                title={proactive.global_toggle}
                switchTestId="settings-proactive-global-toggle"
                checked={prefs.globalEnabled === true}
                onCheckedChange={(globalEnabled) => change({ globalEnabled })}
              />
              <div className="space-y-3 p-4">
                <p className="text-md">{proactive.global_mute_label}</p>
                <MuteDurationPicker
                  value={prefs.globalMuteUntil ?? null}
                  onChange={(globalMuteUntil) => change({ globalMuteUntil })}
                  testIdPrefix="settings-proactive-mute"
                />
              </div>
            </ListSection>
            <ListSection title="默认设置">
              <SwitchRow
                title={proactive.default_system_kind}
                switchTestId="settings-proactive-default-system"
                checked={prefs.defaultBySystemKind === true}
                onCheckedChange={(defaultBySystemKind) => change({ defaultBySystemKind })}
              />
              <SwitchRow
                title={proactive.default_personal_kind}
                switchTestId="settings-proactive-default-personal"
                checked={prefs.defaultByPersonalKind === true}
                onCheckedChange={(defaultByPersonalKind) => change({ defaultByPersonalKind })}
              />
            </ListSection>
            <ListSection title={proactive.muted_characters}>
              <MutedCharacterList prefs={prefs} onRestore={restore} />
            </ListSection>
          </>
        )}
      </QueryState>
    </StackPage>
  );
}

function MutedCharacterList({
  prefs,
  onRestore,
}: {
  prefs: PushPreferences;
  onRestore: (characterId: string) => void;
}) {
  const { proactive } = useI18n();
  const overrides = prefs.perCharacterOverrides ?? {};
  const mutedIds = Object.keys(overrides).filter((id) => overrides[id]?.enabled !== true);
  const { data } = useQuery({ ...friendsQuery, enabled: mutedIds.length > 0 });
  if (mutedIds.length === 0) return <SectionNote>{proactive.no_muted_characters}</SectionNote>;
  const nameOf = (id: string) => data?.friends.find(({ character }) => character?.id === id)?.character?.name;
  return mutedIds.map((id) => (
    <ListRow
      key={id}
      testId={`settings-proactive-character-row-${id}`}
      title={nameOf(id) || id.slice(0, 8)}
      titleClassName="truncate"
      trailing={
        <SettingsActionButton testId={`settings-proactive-character-restore-${id}`} onClick={() => onRestore(id)}>
          {proactive.restore}
        </SettingsActionButton>
      }
    />
  ));
}
