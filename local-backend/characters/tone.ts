const RATE = 16_000;
const HEADER = 44;

interface Note {
  /** Hertz; 0 is a rest. */
  pitch: number;
  seconds: number;
}

export interface Timbre {
  /** Above or below the plain voice. */
  semitones: number;
  /** The strength of the overtone, 0 to 1. */
  brightness: number;
  speed: number;
  /** 0 to 1. */
  volume: number;
}

export const PLAIN_TIMBRE: Timbre = { semitones: 0, brightness: 0.25, speed: 1, volume: 1 };

/** Notes as a WAV file (mono, 16 bit), soft at both ends of each. */
export function playNotes(notes: readonly Note[], timbre = PLAIN_TIMBRE): Buffer<ArrayBuffer> {
  const { semitones, brightness, speed, volume } = timbre;
  const lengths = notes.map(({ seconds }) => Math.round((seconds * RATE) / speed));
  const size = lengths.reduce((sum, length) => sum + length, 0) * 2;
  const file = Buffer.alloc(HEADER + size);
  file.write('RIFF', 0);
  file.writeUInt32LE(HEADER - 8 + size, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(size, 40);
  let at = HEADER;
  notes.forEach(({ pitch }, i) => {
    const length = lengths[i] ?? 0;
    const step = (2 * Math.PI * pitch * 2 ** (semitones / 12)) / RATE;
    for (let n = 0; n < length; n++, at += 2) {
      const wave = Math.sin(step * n) + Math.sin(2 * step * n) * brightness;
      const swell = Math.min(1, n / 300, (length - n) / 1500) * Math.exp((-1.5 * n) / length);
      file.writeInt16LE(Math.round(wave * swell * volume * 9000), at);
    }
  });
  return file;
}

const SCALE = [220, 247, 277, 330, 370];

/** A voice without words: a note for each syllable, the same for the same text. */
export function hum(text: string, timbre: Timbre): Buffer<ArrayBuffer> {
  const syllables = text.slice(0, 200).match(/\p{Script=Han}|[aeiouy]+|[\p{P}\n]/giu) ?? [];
  const notes = syllables.map((syllable) =>
    /[\p{P}\n]/u.test(syllable)
      ? { pitch: 0, seconds: 0.25 }
      : { pitch: SCALE[(syllable.codePointAt(0) ?? 0) % SCALE.length] ?? 0, seconds: 0.17 },
  );
  return playNotes(notes.length ? notes : [{ pitch: 220, seconds: 0.5 }], timbre);
}
