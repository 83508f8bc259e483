import { useMutation, useQuery } from '@tanstack/react-query';
import { ShieldOff } from 'lucide-react';
import { useState } from 'react';
import { getStoredDeviceId } from '#core/device/identity.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { devicesQuery, revokeDevicesMutation } from './deviceQueries.ts';
import { DeviceRow } from './DeviceRow.tsx';
import { SectionNote } from './SectionNote.tsx';

export function SettingsDevicesPage() {
  const { settings, errors } = useI18n();
  const query = useQuery(devicesQuery);
  const revoke = useMutation(revokeDevicesMutation);
  const [question, setQuestion] = useState<{ deviceId: string } | 'all' | null>(null);

  const currentId = getStoredDeviceId();
  const offline = query.data?.filter(({ id, isOnline }) => !isOnline && id !== currentId) ?? [];
  const isRevokingAll = revoke.isPending && revoke.variables.length === offline.length;

  const close = () => setQuestion(null);
  const confirm = () => {
    if (question) revoke.mutate(question === 'all' ? offline.map(({ id }) => id) : [question.deviceId]);
    close();
  };
  const dialog = {
    onClose: close,
    onConfirm: confirm,
    cancelLabel: settings.logout_confirm_cancel,
    confirmVariant: 'destructive',
    icon: <ShieldOff size={20} />,
  } as const;

  return (
    <StackPage
      title={settings.devices_history_title}
      headerTestId="settings-devices-header-title"
      backButtonTestId="settings-devices-btn-back"
      contentTestId="settings-devices-page"
    >
      {revoke.isError && (
        <FormError data-testid="settings-devices-revoke-error">{messageOf(revoke.error, errors.generic)}</FormError>
      )}
      <QueryState
        query={query}
        error={
          <ErrorCard
            testId="settings-devices-error"
            title={settings.devices_error}
            onRetry={() => void query.refetch()}
          />
        }
      >
        {() => (
          <ListSection title={settings.devices_history_section}>
            {offline.length === 0 ? (
              <SectionNote>{settings.devices_history_empty}</SectionNote>
            ) : (
              <ListRow
                testId="settings-devices-revoke-offline-all"
                danger
                icon={isRevokingAll ? <Spinner /> : <ShieldOff />}
                title={settings.devices_revoke_all_offline}
                trailing={null}
                disabled={revoke.isPending}
                onClick={() => setQuestion('all')}
              />
            )}
            {offline.map((device) => (
              <DeviceRow
                key={device.id}
                device={device}
                showsHistory
                isBusy={revoke.isPending}
                onRevoke={() => setQuestion({ deviceId: device.id })}
                testIdPrefix="settings-offline-device"
              />
            ))}
          </ListSection>
        )}
      </QueryState>
      <ConfirmDialog
        {...dialog}
        isOpen={question !== null && question !== 'all'}
        title={settings.device_revoke_confirm_title}
        description={settings.device_revoke_confirm_body}
        confirmLabel={settings.device_revoke_confirm_action}
        confirmTestId="settings-offline-device-revoke-confirm"
        cancelTestId="settings-offline-device-revoke-cancel"
      />
      <ConfirmDialog
        {...dialog}
        isOpen={question === 'all'}
        title={settings.devices_revoke_all_confirm_title}
        description={settings.devices_revoke_all_confirm_body.replace('{count}', String(offline.length))}
        confirmLabel={settings.devices_revoke_all_confirm_action}
        confirmTestId="settings-devices-revoke-offline-all-confirm"
        cancelTestId="settings-devices-revoke-offline-all-cancel"
      />
    </StackPage>
  );
}
