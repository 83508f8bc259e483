import type { UserApiConfig } from '#core/api/apiConfig.ts';
import type { Stamps } from '../../server/crud.ts';
import { collection } from '../../server/store.ts';

/** A provider that a user has added. No provider is ever called from here, so its key is not kept. */
export interface UserProvider extends Stamps, UserApiConfig {
  userId: string;
}

export const userProviders = collection<UserProvider>('user-providers');
