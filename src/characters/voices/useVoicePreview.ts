import { useCallback, useEffect, useRef, useState } from 'react';
import { playAlone } from '#chat/voice/sound.ts';
import type { VoicePreset } from '#core/api/voice.ts';
import { resolveAssetUrl } from '#core/media/urls.ts';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import {
  canPreviewVoices,
  createPreviewSynthesizer,
  PREVIEW_FAILED,
  ttsPreviewErrorMessage,
  type PreviewSettings,
} from './voicePreview.ts';

export type PreviewPhase = 'idle' | 'preparing' | 'playing';

export interface VoicePreview {
  canPlay: (voices: readonly VoicePreset[]) => boolean;
  phaseOf: (voices: readonly VoicePreset[]) => PreviewPhase;
  /** Plays these voices, or stops if they are the ones being played. */
  toggle: (voices: readonly VoicePreset[]) => void;
}

interface VoicePreviewOptions extends PreviewSettings {
  /** Synthesised ahead, so that it is ready when asked for. */
  selection: readonly VoicePreset[];
  canSynthesize: boolean;
  /** Null clears the last one. */
  onError: (message: string | null) => void;
}

const playIdOf = (voices: readonly VoicePreset[]) => (voices.length > 1 ? 'mixed-voice-preview' : voices[0]?.voiceId);

/** Plays one preview at a time. Only the last press may sound, however late a synthesis answers. */
export function useVoicePreview(options: VoicePreviewOptions): VoicePreview {
  const { selection, canSynthesize, onError, weights, characterName, speed, pitch } = options;
  const [synthesize] = useState(createPreviewSynthesizer);
  const [current, setCurrent] = useState<{ playId?: string; phase: PreviewPhase }>();
  const lastPress = useRef<AbortController>(undefined);

  const stopVoicePreview = useCallback(() => {
    lastPress.current?.abort();
    setCurrent(undefined);
  }, []);

  // On a phone a covered page stays mounted.
  const isPageActive = usePageIsActive();
  useEffect(() => (isPageActive ? stopVoicePreview : undefined), [isPageActive, stopVoicePreview]);

  useEffect(() => {
    if (!canPreviewVoices(selection, canSynthesize)) return;
    synthesize(selection, { weights, characterName, speed, pitch }).catch(() => {});
  }, [synthesize, selection, canSynthesize, weights, characterName, speed, pitch]);

  async function playVoicePreview(voices: readonly VoicePreset[]) {
    onError(null);
    stopVoicePreview();
    lastPress.current = new AbortController();
    const { signal } = lastPress.current;
    const fail = (message: string) => {
      if (signal.aborted) return;
      stopVoicePreview();
      onError(message);
    };
    const playId = playIdOf(voices);
    setCurrent({ playId, phase: 'preparing' });
    try {
      const url = await synthesize(voices, options);
      if (signal.aborted) return;
      const audio = new Audio(resolveAssetUrl(url));
      audio.preload = 'auto';
      signal.addEventListener('abort', () => audio.pause());
      for (const type of ['ended', 'pause']) audio.addEventListener(type, stopVoicePreview, { signal });
      audio.addEventListener('error', () => fail(PREVIEW_FAILED), { signal });
      setCurrent({ playId, phase: 'playing' });
      await playAlone(audio);
    } catch (failure) {
      fail(ttsPreviewErrorMessage(failure));
    }
  }

  const canPlay = (voices: readonly VoicePreset[]) => canPreviewVoices(voices, canSynthesize);
  const phaseOf = (voices: readonly VoicePreset[]) =>
    current && current.playId === playIdOf(voices) ? current.phase : 'idle';

  return {
    canPlay,
    phaseOf,
    toggle(voices) {
      if (phaseOf(voices) !== 'idle') stopVoicePreview();
      else if (canPlay(voices)) void playVoicePreview(voices);
      else onError('当前环境未配置试听服务');
    },
  };
}
