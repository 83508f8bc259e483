import { getShellPlugin, runtimeConfig } from '#core/platform/runtime.ts';

interface SecureStoragePlugin {
  get(options: { key: string }): Promise<{ value: string | null }>;
  set(options: { key: string; value: string }): Promise<void>;
  remove(options: { key: string }): Promise<void>;
}

/** What has been read or written while the page lives; synchronous reads answer from it. */
const cache = new Map<string, string>();

const plugin = () => (runtimeConfig.isNativeShell ? getShellPlugin<SecureStoragePlugin>('SecureStorage') : undefined);

async function ignoreFailure(work: Promise<unknown> | undefined): Promise<void> {
  try {
    await work;
  } catch {
    // The phone may be locked or the entry gone; the cache serves this page, and the next start asks for a sign-in.
  }
}

async function secureGet(key: string): Promise<string | null> {
  const store = plugin();
  if (!store) return null;
  const cached = cache.get(key);
  if (cached !== undefined) return cached;
  try {
    const { value } = await store.get({ key });
    if (typeof value !== 'string') return null;
    cache.set(key, value);
    return value;
  } catch {
    return null;
  }
}

/** The phone's keychain. In a browser and in the desktop shell there is none: reads give null, writes do nothing. */
export const secureStorage = {
  isSecureStorageAvailable: (): boolean => plugin() !== undefined,

  secureGet,

  secureGetSync: (key: string): string | null => (plugin() && cache.get(key)) ?? null,

  async secureSet(key: string, value: string): Promise<void> {
    const store = plugin();
    if (store) cache.set(key, value);
    await ignoreFailure(store?.set({ key, value }));
  },

  async secureRemove(key: string): Promise<void> {
    cache.delete(key);
    await ignoreFailure(plugin()?.remove({ key }));
  },

  async preloadSecureStorage(keys: readonly string[]): Promise<void> {
    await Promise.all(keys.map(secureGet));
  },
};
