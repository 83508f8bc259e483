import { useQuery } from '@tanstack/react-query';
import { Download } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { logger } from '#core/platform/logger.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { showToast } from '#core/status/toasts.ts';
import { Button } from '#shell/ui/Button.tsx';
import { dismissedUpdateVersion, formatReleaseSize, installAppUpdate, versionCheckQuery } from './appUpdate.ts';
import { NoticeCard } from './NoticeCard.tsx';

/** Tells a signed-in user on Android that there is a newer release, and installs it. */
export function UpdateNotice() {
  const isAuthenticated = useStore(AuthStore, (state) => state.isAuthenticated);
  const isOnAndroid = runtimeConfig.platform === 'android';
  const { data } = useQuery({ ...versionCheckQuery, enabled: isAuthenticated && isOnAndroid });
  const release = data?.updateAvailable ? data.release : undefined;
  const [answered, setAnswered] = useState(dismissedUpdateVersion.get);
  const [isBusy, setIsBusy] = useState(false);
  if (!release) return null;

  const { version } = release;
  const size = formatReleaseSize(release.sizeBytes);
  const dismiss = () => {
    dismissedUpdateVersion.set(version);
    setAnswered(version);
  };
  const update = async () => {
    setIsBusy(true);
    try {
      await installAppUpdate();
      dismiss();
    } catch (error) {
      // Not kept as dismissed: the next start offers the release again.
      setAnswered(version);
      logger.error('Cannot install the update', error);
      showToast('error', '更新失败，请稍后重试');
    }
    setIsBusy(false);
  };

  return (
    <NoticeCard
      isOpen={version !== answered}
      onDismiss={dismiss}
      testId="release-update-notice"
      testIdPrefix="release-update"
      title="发现新版本"
      actions={
        <>
          <Button variant="secondary" data-testid="release-update-later" onClick={dismiss}>
            稍后再说
          </Button>
          <Button data-testid="release-update-confirm" disabled={isBusy} onClick={update}>
            <Download aria-hidden="true" className="size-4" />
            {isBusy ? '正在下载…' : '立即更新'}
          </Button>
        </>
      }
    >
      <p className="text-muted mt-2 text-sm">
        {`澜岫 ${version} 已发布${size && `（${size}）`}，建议立即更新到最新版本。`}
      </p>
    </NoticeCard>
  );
}
