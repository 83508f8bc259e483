import type { VoicePreset } from '#core/api/voice.ts';
import type { Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

export interface Voice extends Pick<VoicePreset, 'gender' | 'ageGroup' | 'library'> {
  id: string;
  label: Text;
  category: Text;
  sampleText: Text;
  /** Whose personal voice it is. */
  userId?: string;
}

export const voices = collection<Voice>('voices');

/** The official voices and this user's own. */
export const voicesFor = (user: { id: string }): Voice[] =>
  voices.all().filter(({ library, userId }) => library === 'official' || userId === user.id);
