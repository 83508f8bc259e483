import { synthesizeVoice, type SpeechRequest, type VoicePreset } from '#core/api/voice.ts';
import { ApiError } from '#core/http/apiError.ts';
import { clamp } from '#core/lib/clamp.ts';
import { messageOf } from '#core/lib/messageOf.ts';

export const MAX_MIXED_VOICES = 4;
export const PREVIEW_FAILED = '试听失败，请稍后再试';

/** By voice id, whole numbers from 1 to 100. */
export type VoiceMixWeights = Record<string, number>;

export interface PreviewSettings {
  weights: VoiceMixWeights;
  characterName: string;
  speed: number;
  pitch: number;
}

export const defaultVoiceMixWeight = ({ defaultVol }: Pick<VoicePreset, 'defaultVol'>): number =>
  clamp(Math.round((defaultVol || 1) * 100), 1, 100);

export const weightOf = (voice: VoicePreset, weights: VoiceMixWeights): number =>
  weights[voice.voiceId] ?? defaultVoiceMixWeight(voice);

/** A single voice may bring a recording of its own; a blend is always synthesised. */
const sampleAudioOf = (voices: readonly VoicePreset[]) => (voices.length === 1 ? voices[0]?.sampleAudioUrl : null);

export const canPreviewVoices = (voices: readonly VoicePreset[], canSynthesize: boolean): boolean =>
  Boolean(sampleAudioOf(voices)) || (canSynthesize && voices.length > 0);

function speechRequest(voices: readonly VoicePreset[], settings: PreviewSettings): SpeechRequest {
  const { weights, characterName, speed, pitch } = settings;
  const [first] = voices;
  if (!first) throw new Error('请先选择音色');
  const speaker =
    voices.length === 1
      ? { voiceId: first.voiceId, vol: weightOf(first, weights) / 100 }
      : { timbreWeights: voices.map((voice) => ({ voiceId: voice.voiceId, weight: weightOf(voice, weights) })) };
  return {
    text: first.sampleText || `你好呀，我是${characterName.trim() || first.label}，很高兴遇见你。`,
    ...speaker,
    speed: Number(speed.toFixed(2)),
    pitch: Number(pitch.toFixed(1)),
  };
}

async function fetchAudioUrl(request: SpeechRequest): Promise<string> {
  const { fileUrl } = await synthesizeVoice(request);
  if (!fileUrl) throw new Error(PREVIEW_FAILED);
  return fileUrl;
}

/** Returns a function from voices to the URL of their preview. Equal previews share one request, unless it failed. */
export function createPreviewSynthesizer() {
  const previews = new Map<string, Promise<string>>();

  return async function synthesizeVoicePreview(voices: readonly VoicePreset[], settings: PreviewSettings) {
    const sampleAudioUrl = sampleAudioOf(voices);
    if (sampleAudioUrl) return sampleAudioUrl;
    const request = speechRequest(voices, settings);
    const voicePreviewCacheKey = JSON.stringify(request);
    let preview = previews.get(voicePreviewCacheKey);
    if (!preview) {
      preview = fetchAudioUrl(request);
      previews.set(voicePreviewCacheKey, preview);
      preview.catch(() => previews.delete(voicePreviewCacheKey));
    }
    return preview;
  };
}

const providerFailures = new Set<unknown>(['TTS_PROVIDER_REQUEST_FAILED', 'TTS_EMPTY_AUDIO']);

export const ttsPreviewErrorMessage = (failure: unknown): string =>
  failure instanceof ApiError && providerFailures.has(failure.code)
    ? '试听服务暂时不可用，请稍后再试'
    : messageOf(failure, PREVIEW_FAILED);
