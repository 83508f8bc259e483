import { voices, type Voice } from '../records/voices.ts';
import { Dice } from './dice.ts';
import { PLAIN_TIMBRE, type Timbre } from './tone.ts';

const semitonesByGender = { female: 4, neutral: -1, male: -7 };
const semitonesByAge = { young: 2, adult: 0, mature: -2, unknown: 0 };

/** How a voice hums: its register follows gender and age, the rest its id. */
export function timbreOf({ id, gender, ageGroup }: Voice): Timbre {
  const dice = new Dice(id);
  return {
    semitones: semitonesByGender[gender] + semitonesByAge[ageGroup] + dice.between(-15, 15) / 10,
    brightness: dice.between(5, 70) / 100,
    speed: dice.between(85, 120) / 100,
    volume: 1,
  };
}

export function characterTimbre(character: { voiceId: string } | undefined): Timbre {
  const voice = voices.get(character?.voiceId);
  return voice ? timbreOf(voice) : PLAIN_TIMBRE;
}

/** The weighted mean. */
export function blendTimbres(parts: readonly { timbre: Timbre; weight: number }[]): Timbre {
  const total = parts.reduce((sum, { weight }) => sum + weight, 0);
  const mean = (trait: keyof Timbre) =>
    parts.reduce((sum, { timbre, weight }) => sum + timbre[trait] * weight, 0) / total;
  return { semitones: mean('semitones'), brightness: mean('brightness'), speed: mean('speed'), volume: mean('volume') };
}
