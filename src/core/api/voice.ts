import { api, longTimeout } from '#core/http/request.ts';
import {
  fieldsOf,
  nonEmptyText,
  type Loose,
  number,
  numberOrNull,
  oneOf,
  optionalFlag,
  text,
  textOrNull,
  texts,
} from '#core/lib/read.ts';
import { listOf } from '#core/lib/shape.ts';
import { resolveAssetUrl } from '#core/media/urls.ts';

/** A voice that a character can speak with. */
export type VoicePreset = ReturnType<typeof normalizeVoicePreset>;

const youngLabels = ['少女', '青涩青年'];

const guessVoiceAgeGroup = (label: string) =>
  youngLabels.includes(label) ? 'young' : label === '御姐' ? 'mature' : 'adult';

function normalizeVoicePreset(entry: Loose) {
  const label = text(entry.label);
  return {
    voiceId: text(entry.voiceId),
    providerVoiceId: textOrNull(entry.providerVoiceId),
    baseVoiceId: textOrNull(entry.baseVoiceId),
    generationPrompt: textOrNull(entry.generationPrompt),
    generationBatchId: textOrNull(entry.generationBatchId),
    generationCandidateIndex: numberOrNull(entry.generationCandidateIndex),
    label,
    gender: oneOf(['female', 'male', 'neutral'], entry.gender, 'neutral'),
    category: text(entry.category, '通用'),
    library: oneOf(['official', 'personal'], entry.library, 'official'),
    ageGroup: oneOf(['young', 'adult', 'mature', 'unknown'], entry.ageGroup, guessVoiceAgeGroup(label)),
    language: text(entry.language, 'zh'),
    tags: texts(entry.tags),
    description: textOrNull(entry.description),
    sampleText: textOrNull(entry.sampleText),
    sampleAudioUrl: textOrNull(entry.sampleAudioUrl),
    defaultSpeed: number(entry.defaultSpeed, 1),
    defaultVol: number(entry.defaultVol, 1),
    defaultPitch: number(entry.defaultPitch, 0),
    source: text(entry.source, 'minimax_system'),
  };
}

export async function getVoicePresets() {
  const { previewProviderConfigured, voices } = fieldsOf(await api.get('/tts/voices'));
  return {
    previewProviderConfigured: optionalFlag(previewProviderConfigured) ?? true,
    voices: listOf(normalizeVoicePreset, 'voiceId')(voices),
  };
}

export interface SpeechRequest {
  text: string;
  voiceId?: string;
  vol?: number;
  /** A blend, in place of one voice. */
  timbreWeights?: { voiceId: string; weight: number }[];
  speed?: number;
  pitch?: number;
}

export async function synthesizeVoice(request: SpeechRequest) {
  const { fileUrl } = fieldsOf(await api.post('/tts/synthesize', request, longTimeout));
  return { fileUrl: resolveAssetUrl(nonEmptyText(fileUrl) ?? undefined) };
}
