import type { SystemApiKey } from '#core/api/admin/apiKeys.ts';
import { collection } from '../server/store.ts';

export interface ApiKey extends SystemApiKey {
  /** Null for a sample key, which never had a value. */
  keyHash: string | null;
}

export const apiKeys = collection<ApiKey>('api-keys');
