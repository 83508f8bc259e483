import { useMutation } from '@tanstack/react-query';
import { Eraser } from 'lucide-react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { SettingsActionButton } from '#shell/ui/SettingsActionButton.tsx';
import { clearLocalData } from './clearLocalData.ts';

export function ClearCacheRow() {
  const { settings, errors } = useI18n();
  const clear = useMutation({ mutationFn: clearLocalData });
  return (
    <ConfirmAction
      mutation={clear}
      target={undefined}
      title={settings.clear_cache_confirm_title}
      description={settings.clear_cache_confirm_body}
      confirmLabel={settings.clear_cache_confirm_action}
      cancelLabel={settings.clear_cache_confirm_cancel}
      errorText={errors.generic}
      confirmTestId="settings-clear-cache-confirm"
      cancelTestId="settings-clear-cache-cancel"
    >
      {(ask) => (
        <ListRow
          icon={<Eraser />}
          title={settings.clear_cache}
          subtitle={settings.clear_cache_desc}
          meta={clear.isSuccess && <span role="status">{settings.cleared}</span>}
          trailing={
            <SettingsActionButton testId="settings-clear-cache" onClick={ask}>
              {settings.clear_button}
            </SettingsActionButton>
          }
        />
      )}
    </ConfirmAction>
  );
}
