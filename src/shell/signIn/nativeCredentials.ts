import { secureStorage } from '#core/session/secureStorage.ts';

const accountKey = 'vesk_credential_account';
const passwordKey = 'vesk_credential_password';

/** Kept in the phone's own keychain and nowhere else: without one, nothing is kept. */
export async function saveNativeCredentials(account: string, password: string): Promise<void> {
  if (!account || !password) return;
  await Promise.all([secureStorage.secureSet(accountKey, account), secureStorage.secureSet(passwordKey, password)]);
}

export const loadNativeAccount = (): Promise<string | null> => secureStorage.secureGet(accountKey);
export const loadNativePassword = (): Promise<string | null> => secureStorage.secureGet(passwordKey);
