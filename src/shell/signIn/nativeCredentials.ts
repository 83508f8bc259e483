import { storageKeys } from '#core/device/storageKeys.ts';
import { secureStorage } from '#core/session/secureStorage.ts';

/** The account to fill in at the next sign-in, kept on every platform. */
export const REMEMBERED_ACCOUNT_KEY = storageKeys.rememberedAccount;

const accountKey = 'vesk_credential_account';
const passwordKey = 'vesk_credential_password';

/** Kept in the phone's own keychain and nowhere else: without one, nothing is kept. */
export async function saveNativeCredentials(account: string, password: string): Promise<void> {
  if (!account || !password) return;
  await Promise.all([secureStorage.secureSet(accountKey, account), secureStorage.secureSet(passwordKey, password)]);
}

export const loadNativeAccount = (): Promise<string | null> => secureStorage.secureGet(accountKey);
export const loadNativePassword = (): Promise<string | null> => secureStorage.secureGet(passwordKey);
