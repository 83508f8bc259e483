import * as v from 'valibot';
import { characters } from '../../records/characters.ts';
import { voices } from '../../records/voices.ts';
import { demoList, demoText, demoValue } from '../read.ts';

const Voice = v.object({
  voiceId: v.string(),
  label: demoText,
  gender: v.picklist(['female', 'male', 'neutral']),
  ageGroup: v.picklist(['young', 'adult', 'mature']),
  category: demoText,
  sampleText: demoText,
  library: v.picklist(['official', 'personal']),
  userId: v.exactOptional(v.string()),
});

export function loadVoices(): void {
  for (const { voiceId, ...voice } of demoList('life', 'voices', Voice)) voices.put({ id: voiceId, ...voice });

  for (const [id, voiceId] of Object.entries(demoValue('life', 'characterVoices', v.record(v.string(), v.string())))) {
    const character = characters.get(id);
    // A voice that somebody has chosen meanwhile stays.
    if (character && character.voiceId === `voice-${character.gender}`) characters.patch(id, { voiceId });
  }
}
