import { unavailableReasonFromError } from '#core/messages/conversations.ts';
import { getCharacterUnavailableNotice } from '#core/messages/preview.ts';

export type UnavailableCopy = ReturnType<typeof getCharacterUnavailableNotice>;

type LoadState<Character> =
  | { kind: 'unavailable'; copy: UnavailableCopy }
  | { kind: 'ready'; character: Character }
  | { kind: 'loading' }
  | { kind: 'not_found' };

/** A refusal wins over a cached character; any other failure doesn't. */
export function characterLoadState<Character>(
  character: Character | undefined,
  isLoading: boolean,
  error: unknown,
): LoadState<Character> {
  const reason = unavailableReasonFromError(error);
  if (reason) return { kind: 'unavailable', copy: getCharacterUnavailableNotice(reason) };
  if (character) return { kind: 'ready', character };
  return { kind: isLoading ? 'loading' : 'not_found' };
}
