import { asText, localValue } from '#core/device/localValue.ts';

/**
 * The user whose chats, cached answers and unsent messages this device holds. Null when unknown: what lies here may
 * then be anybody's.
 */
export const localDataOwner = localValue('vesk.localDataOwner.v1', asText, null);
