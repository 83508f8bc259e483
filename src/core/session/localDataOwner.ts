import { asText, localValue } from '#core/device/localValue.ts';
import { storageKeys } from '#core/device/storageKeys.ts';

/**
 * The user whose chats, cached answers and unsent messages this device holds; it outlives the session. Null when there
 * are none, or only a guest's.
 */
export const localDataOwner = localValue(storageKeys.localDataOwner, asText, null);
