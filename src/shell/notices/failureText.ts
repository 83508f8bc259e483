import { isRefusal } from '#core/http/apiError.ts';
import { isToastedAlready } from '#core/http/errorListeners.ts';
import { EditConflict } from '#shell/forms/mergeEdits.ts';
import { currentDictionary } from '#shell/i18n/useI18n.ts';

/**
 * The `meta.errorText` of a change whose screen has no place for a failure: the service's reason, else a general
 * sentence. Empty where the request layer has told the user already.
 */
export function failureText(error: Error): string {
  if (isToastedAlready(error)) return '';
  if (error instanceof EditConflict) return error.message;
  if (!isRefusal(error)) return currentDictionary().errors.generic;
  return error.code === 'GUEST_LIMIT' ? '' : error.message;
}
