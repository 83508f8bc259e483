import { createStore } from 'zustand/vanilla';
import { uploadFile } from '#core/http/files.ts';
import { sleep } from '#core/lib/async.ts';
import { MessageSendFailedError, type SendMessagePayload } from '#chat/send/payload.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { swallowNextClick } from '#shell/ui/useLongPress.ts';
import { cacheAudio } from './audioCache.ts';
import { pauseHeard } from './sound.ts';
import { noPreview, openVoicePreview, type VoicePreviewState } from './voicePreview.ts';
import { closeMicrophone, openMicrophone, startRecording } from './voiceRecorder.ts';

const HOLD_PRESS_DELAY_MS = 280;
const MIN_CANCEL_THRESHOLD_PX = 72;
const CANCEL_THRESHOLD_RATIO = 0.2;
const UPLOAD_ATTEMPTS = 3;

export interface VoiceInputState {
  mode: 'text' | 'voice';
  phase: 'idle' | 'hold_pending' | 'recording' | 'cancel_ready' | 'sending' | 'error';
  /** When the press began, and then the recording. */
  since: number;
  errorMessage: string;
  preview: VoicePreviewState;
}

export interface VoiceInputOptions {
  conversationId: string;
  sendMessage: (message: SendMessagePayload) => Promise<unknown>;
  /** The microphone, the upload or the message has failed. */
  onSendError?: ((error: unknown) => void) | undefined;
}

type Press = Pick<PointerEvent, 'pointerId' | 'clientY'>;

const atRest = { phase: 'idle', since: 0, errorMessage: '', preview: noPreview } as const;

const getCancelThresholdPx = () =>
  Math.max(MIN_CANCEL_THRESHOLD_PX, Math.round(window.innerHeight * CANCEL_THRESHOLD_RATIO));

/** Follows a finger until it is lifted, or lost to the browser, a dialog or `signal`. */
const followFinger = ({ pointerId, clientY }: Press, signal: AbortSignal, onMove: (offsetY: number) => void) =>
  new Promise<'lifted' | 'lost'>((resolve) => {
    const listeners = new AbortController();
    const end = (how: 'lifted' | 'lost') => {
      listeners.abort();
      resolve(how);
    };
    const listen = (type: 'pointermove' | 'pointerup' | 'pointercancel', handle: (event: PointerEvent) => void) =>
      window.addEventListener(type, (event) => event.pointerId === pointerId && handle(event), listeners);
    listen('pointermove', (event) => onMove(event.clientY - clientY));
    listen('pointerup', () => end('lifted'));
    listen('pointercancel', () => end('lost'));
    window.addEventListener('blur', () => end('lost'), listeners);
    signal.addEventListener('abort', () => end('lost'), listeners);
  });

async function uploadVoice(sound: File): Promise<string> {
  for (let attempt = 1; ; attempt++) {
    try {
      const { id } = await uploadFile(sound, { visibility: 'private' });
      void cacheAudio(id, sound);
      return id;
    } catch (error) {
      if (attempt < UPLOAD_ATTEMPTS) continue;
      // Without a network the browser's own words help nobody.
      throw error instanceof TypeError ? new Error('语音发送失败，请重试', { cause: error }) : error;
    }
  }
}

interface Recorded {
  sound: File;
  /** What the service has understood so far. */
  words: string;
  /** The mode to go back to. */
  home: VoiceInputState['mode'];
}

/** Hold to talk: from the finger on the screen to the message in the chat. */
export function createVoiceInput() {
  const store = createStore<VoiceInputState>(() => ({ ...atRest, mode: 'text' }));
  let gesture = new AbortController();
  /** A recording that could not be uploaded; a tap tries again. */
  let unsent: Recorded | undefined;

  /** In text mode a press that lasts brings the voice mode for itself; in voice mode it starts at once. */
  async function talk(press: Press, options: VoiceInputOptions): Promise<void> {
    const before = store.getState();
    if (before.phase === 'sending') return;
    const isFromText = before.mode === 'text';
    const retried = before.phase === 'error' ? unsent : undefined;
    const home = retried?.home ?? before.mode;
    unsent = undefined;
    gesture.abort();
    gesture = new AbortController();
    const { signal } = gesture;
    const show = (changes: Partial<VoiceInputState>) => {
      if (!signal.aborted) store.setState(changes);
    };
    const rest = () => show({ ...atRest, mode: home });

    const send = async (recorded: Recorded) => {
      show({ ...atRest, phase: 'sending' });
      try {
        const fileId = await uploadVoice(recorded.sound);
        rest();
        await options.sendMessage({ contentType: 'voice', fileId, localPreviewText: recorded.words });
      } catch (error) {
        // Once uploaded, it stands in the chat with a sign to retry.
        if (!(error instanceof MessageSendFailedError)) {
          unsent = recorded;
          show({ ...atRest, mode: 'voice', phase: 'error', errorMessage: (error as Error).message });
        }
        options.onSendError?.(error);
      }
    };

    const finger = followFinger(press, signal, (offsetY) => {
      const { phase } = store.getState();
      const next = offsetY <= -getCancelThresholdPx() ? 'cancel_ready' : 'recording';
      if ((phase === 'recording' || phase === 'cancel_ready') && phase !== next) show({ phase: next });
    });
    const whileHeld = <T>(work: Promise<T>) => Promise.race([work, finger.then(() => undefined)]);

    try {
      if (isFromText && !(await whileHeld(sleep(HOLD_PRESS_DELAY_MS).then(() => true)))) return;
      swallowNextClick();
      // The element under the finger may go away now; the finger must not go with it.
      document.documentElement.setPointerCapture(press.pointerId);
      show({ ...atRest, mode: 'voice', phase: 'hold_pending', since: Date.now() });

      pauseHeard();
      const opening = Promise.all([openMicrophone(), isFromText || sleep(HOLD_PRESS_DELAY_MS)]);
      const [microphone] = (await whileHeld(opening)) ?? [];
      if (!microphone) {
        opening.then(([late]) => closeMicrophone(late)).catch(() => {});
        return retried ? await send(retried) : rest();
      }

      let words = '';
      const recording = startRecording(microphone, (chunk) => preview?.addChunk(chunk));
      const preview = openVoicePreview(options.conversationId, (state) => {
        words = state.transcript;
        show({ preview: state });
      });
      show({ phase: 'recording', since: Date.now() });
      trackEvent('voice_record_started');

      const isLost = (await finger) === 'lost';
      if (isLost || store.getState().phase === 'cancel_ready') {
        preview?.end('cancel');
        recording.cancel();
        return rest();
      }
      show({ phase: 'sending' });
      const sound = await recording.stop();
      const isWanted = sound && !signal.aborted;
      preview?.end(isWanted ? 'commit' : 'cancel');
      if (isWanted) await send({ sound, words, home });
      else rest();
    } catch (error) {
      rest();
      // In text mode nothing here can say what is wrong.
      if (isFromText) options.onSendError?.(error);
      else show({ phase: 'error', errorMessage: (error as Error).message });
    }
  }

  return {
    store,
    talk,
    toggleMode() {
      gesture.abort();
      store.setState(({ mode }) => ({ ...atRest, mode: mode === 'text' ? 'voice' : 'text' }));
    },
    /** Throws away what is being recorded. What was let go to be sent is sent. */
    leave() {
      if (store.getState().phase !== 'sending') gesture.abort();
    },
  };
}
