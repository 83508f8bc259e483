import { getShellPlugin, runtimeConfig } from '#core/platform/runtime.ts';

interface OneTapPlugin {
  login(): Promise<{ credential: string }>;
}

export class MobileOneTapError extends Error {
  override readonly name = 'MobileOneTapError';
  readonly code: 'cancelled' | 'plugin_unavailable';

  constructor(code: MobileOneTapError['code']) {
    super(code);
    this.code = code;
  }
}

/** The proof of the phone's own number, for the backend alone to read. `provider` is the one that the server names. */
export async function requestOneTapCredential(provider?: string): Promise<string> {
  const plugin = getShellPlugin<OneTapPlugin>('MobileOneTap');
  if (plugin) return (await plugin.login()).credential;
  if (provider !== 'mock' || !runtimeConfig.isNativeShell) throw new MobileOneTapError('plugin_unavailable');
  const phone = window.prompt('Enter test phone number for one-tap login simulation', '60755789557')?.trim();
  if (!phone) throw new MobileOneTapError('cancelled');
  return `mock:${phone}`;
}
