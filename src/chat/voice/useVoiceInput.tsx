import { type PointerEvent, type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { ComposerVoice } from '#chat/composer/ComposerVoice.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { createVoiceInput, type VoiceInputOptions } from './voiceInput.ts';
import { voicePreviewText } from './voicePreview.ts';
import { VoiceOverlay } from './VoiceOverlay.tsx';

/**
 * Talking instead of typing, on a phone. `voice` is for the composer, `voiceOverlay` is drawn beside it. Like what is
 * typed, it belongs to one conversation: mount it anew for another.
 */
export function useVoiceInput({ testIdPrefix, ...options }: VoiceInputOptions & { testIdPrefix: string }): {
  voice: ComposerVoice;
  voiceOverlay: ReactNode;
} {
  const t = useI18n();
  const [input] = useState(createVoiceInput);
  const state = useStore(input.store);
  useEffect(() => () => input.leave(), [input]);

  const { mode, phase, errorMessage, preview } = state;
  const isError = phase === 'error';
  const isBusy = phase === 'sending';
  const isGestureActive = phase === 'hold_pending' || phase === 'recording' || phase === 'cancel_ready';

  const mainLabels = {
    idle: t.chat.voice_hold_button,
    hold_pending: t.chat.voice_hold_button,
    recording: '松开发送',
    cancel_ready: '松开取消',
    sending: '',
    error: errorMessage,
  };

  const hold = (event: PointerEvent) => {
    if (!event.isPrimary || event.button !== 0) return;
    event.preventDefault();
    void input.talk(event, options);
  };

  const voice: ComposerVoice = {
    mode,
    mainLabel: mainLabels[phase],
    hintLabel: isError ? '轻触重试' : voicePreviewText(preview, t),
    isCancelActive: phase === 'cancel_ready',
    isBusy,
    isError,
    isGestureActive,
    isDockActive: isGestureActive || isBusy,
    modeToggle: {
      onClick: () => input.toggleMode(),
      onPointerDown(event) {
        const isTyping = document.activeElement instanceof HTMLTextAreaElement;
        if (mode === 'text' && !isTyping) hold(event);
      },
    },
    holdButton: { onPointerDown: hold },
    textHold: { onPointerDown: hold },
  };
  return { voice, voiceOverlay: <VoiceOverlay isOpen={isGestureActive} input={state} testIdPrefix={testIdPrefix} /> };
}
