import { queryOptions } from '@tanstack/react-query';
import { asText, localValue } from '#core/device/localValue.ts';
import { api } from '#core/http/request.ts';
import { optionalFlag, optionalNumber, text } from '#core/lib/read.ts';
import { optionalRecord, shape } from '#core/lib/shape.ts';
import { getDesktopInvoke, getShellPlugin, runtimeConfig } from '#core/platform/runtime.ts';

const readRelease = shape({ version: text, sizeBytes: optionalNumber });

const readReleaseInfo = shape({
  updateAvailable: optionalFlag,
  /** Only to be read when there is an update. */
  release: optionalRecord(readRelease, 'version'),
});

const { platform, appVersion: version, buildNumber, apiBaseUrl } = runtimeConfig;

export const versionCheckQuery = queryOptions({
  queryKey: ['version-check', platform, buildNumber],
  queryFn: async () => readReleaseInfo(await api.get('/app/version-check', { platform, version, buildNumber })),
  staleTime: 300_000,
  retry: false,
});

/** The release that the user last put off or installed. */
export const dismissedUpdateVersion = localValue('vesk:dismissed-update-version', asText, null);

export const formatReleaseSize = (bytes = 0): string => (bytes > 0 ? `${(bytes / 1_048_576).toFixed(1)} MB` : '');

interface ApkInstaller {
  downloadAndInstall(options: { url: string; origin: string }): Promise<unknown>;
}

type InstallResult = 'installed' | 'not-available' | 'unsupported';

/** Brings the newest release onto this device, or sets it on its way. Fails when the shell reports a failure. */
export async function installAppUpdate(): Promise<InstallResult> {
  if (platform === 'android') return downloadAndInstallApk();
  return platform === 'tauri' ? updateDesktop() : 'unsupported';
}

async function downloadAndInstallApk(): Promise<InstallResult> {
  const installer = getShellPlugin<ApkInstaller>('ApkInstaller');
  if (!installer) return 'not-available';
  await installer.downloadAndInstall({ url: '/app/download/android', origin: apiBaseUrl.replace(/\/api$/, '') });
  return 'installed';
}

async function updateDesktop(): Promise<InstallResult> {
  const invoke = getDesktopInvoke();
  if (!(await invoke?.('updater_check'))) return 'not-available';
  await invoke?.('updater_install');
  await invoke?.('process_relaunch');
  return 'installed';
}
