import { expect, onTestFinished, test } from 'vitest';
import { ApiError } from '#core/http/apiError.ts';
import { notifyApiErrorListeners, registerServerErrorToastListener } from '#core/http/errorListeners.ts';
import { currentDictionary } from '#shell/i18n/useI18n.ts';
import { failureText } from './failureText.ts';

test.each([
  ['a refusal gives its reason', new ApiError({ message: 'VIP only' }, 403), 'VIP only'],
  ['a lost connection is put in plain words', new TypeError('Failed to fetch'), currentDictionary().errors.generic],
  ['a guest is asked to sign in instead', new ApiError({ code: 'GUEST_LIMIT' }, 403), ''],
])('%s', (_what, error, text) => expect(failureText(error)).toBe(text));

test('a server error is told only where the request layer shows no toast', () => {
  onTestFinished(registerServerErrorToastListener());
  const error = new ApiError({ message: 'Boom' }, 500);
  expect(failureText(error)).toBe(currentDictionary().errors.generic);
  notifyApiErrorListeners(500, {});
  expect(failureText(error)).toBe('');
});
