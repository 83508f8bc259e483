import type { ReactNode } from 'react';
import type { ComposerVoice } from '#chat/composer/ComposerVoice.tsx';

export interface VoiceInputOptions {
  conversationId: string;
  testIdPrefix: string;
  /** Called with an empty text after a voice message was sent. */
  onMessageSubmitted?: ((text: string) => void) | undefined;
  /** The microphone, the upload or the message has failed. */
  onSendError?: ((error: unknown) => void) | undefined;
}

/** Talking instead of typing, on a phone: `voice` is for the composer, `overlay` is drawn beside it. */
export function useVoiceInput(options: VoiceInputOptions): { voice: ComposerVoice; overlay: ReactNode } {
  throw new Error(`Not there yet: ${options.conversationId}`);
}
