import { isNetworkError, messageOf } from '#core/lib/messageOf.ts';
import { currentDictionary } from '#shell/i18n/useI18n.ts';

/** Why something failed, for staff: the service's own words, or that it can't be reached. */
export const reasonOf = (error: unknown, fallback = '未知错误'): string =>
  isNetworkError(error) ? currentDictionary().login.network_error : messageOf(error, fallback);
