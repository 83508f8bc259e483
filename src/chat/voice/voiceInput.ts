import { createStore } from 'zustand/vanilla';
import { uploadFile } from '#core/http/files.ts';
import { sleep } from '#core/lib/async.ts';
import { MessageSendFailedError, type SendMessagePayload } from '#chat/send/payload.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { swallowNextClick } from '#shell/ui/useLongPress.ts';
import { cacheAudio } from './audioCache.ts';
import { pauseHeard } from './sound.ts';
import { initialVoiceInput, type VoiceInputEvent, voiceInputReducer, type VoiceInputState } from './voiceInputState.ts';
import { openVoicePreview } from './voicePreview.ts';
import { closeMicrophone, openMicrophone, startRecording } from './voiceRecorder.ts';

const HOLD_PRESS_DELAY_MS = 280;
const MIN_CANCEL_THRESHOLD_PX = 72;
const CANCEL_THRESHOLD_RATIO = 0.2;
/** Tries after the first one. */
const VOICE_UPLOAD_MAX_RECOVERIES = 2;

export interface VoiceInputOptions {
  conversationId: string;
  sendMessage: (message: SendMessagePayload) => Promise<unknown>;
  /** The microphone, the upload or the message has failed. */
  onSendError?: ((error: unknown) => void) | undefined;
}

type Press = Pick<PointerEvent, 'pointerId' | 'clientY'>;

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

async function uploadVoiceFile(sound: File): Promise<string> {
  for (let retries = 0; ; retries++) {
    try {
      const { id } = await uploadFile(sound, { visibility: 'private' });
      void cacheAudio(id, sound);
      return id;
    } catch (error) {
      if (retries < VOICE_UPLOAD_MAX_RECOVERIES) continue;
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
  const store = createStore<VoiceInputState>(() => initialVoiceInput);
  let gesture = new AbortController();
  /** A recording that could not be uploaded; a tap tries again. */
  let unsent: Recorded | undefined;

  /** In text mode a press that lasts brings the voice mode for itself; in voice mode it starts at once. */
  async function talk(press: Press, options: VoiceInputOptions): Promise<void> {
    const { mode, voice } = store.getState();
    if (voice.phase === 'sending') return;
    const isFromText = mode === 'text';
    const retried = voice.phase === 'error' ? unsent : undefined;
    const home = retried?.home ?? mode;
    unsent = undefined;
    gesture.abort();
    gesture = new AbortController();
    const { signal } = gesture;
    const dispatch = (event: VoiceInputEvent) => {
      if (!signal.aborted) store.setState((state) => voiceInputReducer(state, event));
    };
    const finish = () => dispatch({ type: 'mode_changed', mode: home });

    const send = async (recorded: Recorded) => {
      dispatch({ type: 'sending_started' });
      try {
        const fileId = await uploadVoiceFile(recorded.sound);
        finish();
        await options.sendMessage({ contentType: 'voice', fileId, localPreviewText: recorded.words });
      } catch (error) {
        // Once uploaded, it stands in the chat with a sign to retry.
        if (!(error instanceof MessageSendFailedError)) {
          unsent = recorded;
          dispatch({ type: 'recording_failed', message: (error as Error).message });
        }
        options.onSendError?.(error);
      }
    };

    const finger = followFinger(press, signal, (offsetY) =>
      dispatch({ type: 'hold_moved', offsetY, cancelThresholdPx: getCancelThresholdPx() }),
    );
    const whileHeld = <T>(work: Promise<T>) => Promise.race([work, finger.then(() => undefined)]);

    try {
      if (isFromText && !(await whileHeld(sleep(HOLD_PRESS_DELAY_MS).then(() => true)))) return;
      swallowNextClick();
      // The element under the finger may go away now; the finger must not go with it.
      document.documentElement.setPointerCapture(press.pointerId);
      dispatch({ type: 'mode_changed', mode: 'voice' });
      dispatch({ type: 'hold_started', at: Date.now() });

      pauseHeard();
      const opening = Promise.all([openMicrophone(), isFromText || sleep(HOLD_PRESS_DELAY_MS)]);
      const [microphone] = (await whileHeld(opening)) ?? [];
      if (!microphone) {
        opening.then(([late]) => closeMicrophone(late)).catch(() => {});
        return retried ? await send(retried) : finish();
      }

      let words = '';
      const recording = startRecording(microphone, (chunk) => voicePreview?.addChunk(chunk));
      dispatch({ type: 'recording_started', at: Date.now() });
      const voicePreview = openVoicePreview(options.conversationId, (preview) => {
        words = preview.transcript;
        dispatch({ type: 'preview_changed', preview });
      });
      trackEvent('voice_record_started');

      dispatch({ type: (await finger) === 'lifted' ? 'hold_released' : 'hold_cancelled' });
      if (signal.aborted || store.getState().voice.phase !== 'sending') {
        voicePreview?.end('cancel');
        recording.cancel();
        return finish();
      }
      const sound = await recording.stop();
      const isWanted = sound && !signal.aborted;
      voicePreview?.end(isWanted ? 'commit' : 'cancel');
      if (isWanted) await send({ sound, words, home });
      else finish();
    } catch (error) {
      // In text mode nothing here can say what is wrong.
      if (isFromText) {
        finish();
        options.onSendError?.(error);
      } else dispatch({ type: 'recording_failed', message: (error as Error).message });
    }
  }

  return {
    store,
    talk,
    toggleMode() {
      gesture.abort();
      store.setState((state) =>
        voiceInputReducer(state, { type: 'mode_changed', mode: state.mode === 'text' ? 'voice' : 'text' }),
      );
    },
    /** Throws away what is being recorded. What was let go to be sent is sent. */
    leave() {
      if (store.getState().voice.phase !== 'sending') gesture.abort();
    },
  };
}
