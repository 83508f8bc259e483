import type { Dictionary } from '#shell/i18n/useI18n.ts';
import { noPreview, type VoicePreviewState } from './voicePreview.ts';

export interface VoiceInputState {
  mode: 'text' | 'voice';
  voice: {
    phase: 'idle' | 'hold_pending' | 'recording' | 'cancel_ready' | 'sending' | 'error';
    pressStartedAt: number | null;
    recordingStartedAt: number | null;
    errorMessage: string | null;
    preview: VoicePreviewState;
  };
}

export type VoiceInputEvent =
  | { type: 'mode_changed'; mode: VoiceInputState['mode'] }
  | { type: 'hold_started' | 'recording_started'; at: number }
  | { type: 'preview_changed'; preview: VoicePreviewState }
  | { type: 'hold_moved'; offsetY: number; cancelThresholdPx: number }
  | { type: 'hold_released' | 'hold_cancelled' }
  | { type: 'recording_failed'; message: string };

const idleVoice: VoiceInputState['voice'] = {
  phase: 'idle',
  pressStartedAt: null,
  recordingStartedAt: null,
  errorMessage: null,
  preview: noPreview,
};

export const initialVoiceInput: VoiceInputState = { mode: 'text', voice: idleVoice };

/** An event that does not fit the phase changes nothing. */
export function voiceInputReducer(state: VoiceInputState, event: VoiceInputEvent): VoiceInputState {
  const { mode, voice } = state;
  const { phase } = voice;
  const isRecording = phase === 'recording' || phase === 'cancel_ready';
  switch (event.type) {
    case 'mode_changed':
      return { mode: event.mode, voice: idleVoice };
    case 'hold_started':
      if (mode === 'text' || phase === 'sending') return state;
      return { mode, voice: { ...idleVoice, phase: 'hold_pending', pressStartedAt: event.at } };
    case 'recording_started':
      if (phase !== 'hold_pending') return state;
      return { mode, voice: { ...voice, phase: 'recording', recordingStartedAt: event.at } };
    case 'preview_changed':
      return isRecording ? { mode, voice: { ...voice, preview: event.preview } } : state;
    case 'hold_moved': {
      const next = event.offsetY <= -event.cancelThresholdPx ? 'cancel_ready' : 'recording';
      return isRecording && phase !== next ? { mode, voice: { ...voice, phase: next } } : state;
    }
    case 'hold_released':
      return { mode, voice: phase === 'recording' ? { ...idleVoice, phase: 'sending' } : idleVoice };
    case 'hold_cancelled':
      return { mode, voice: idleVoice };
    case 'recording_failed':
      return { mode, voice: { ...idleVoice, phase: 'error', errorMessage: event.message } };
  }
}

/** What the button says that is held to talk, and how it looks. */
export function getVoiceInputViewModel({ voice: { phase, errorMessage } }: VoiceInputState, t: Dictionary) {
  const centerLabels = {
    idle: t.chat.voice_hold_button,
    hold_pending: t.chat.voice_hold_button,
    recording: '松开发送',
    cancel_ready: '松开取消',
    sending: '',
    error: errorMessage || '发送失败',
  };
  const isError = phase === 'error';
  return {
    centerLabel: centerLabels[phase],
    helperLabel: isError ? '轻触重试' : '',
    isBusy: phase === 'sending',
    isCancelActive: phase === 'cancel_ready',
    isError,
  };
}
