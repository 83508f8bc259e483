import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { authedFetch } from '#core/http/request.ts';
import { logger } from '#core/platform/logger.ts';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { openSound, type Sound } from './sound.ts';

export interface Speech {
  messageId: string;
  text: string;
  /** Whose voice it is. */
  characterId?: string | undefined;
}

interface SpeechState {
  /** The message that is read aloud. */
  messageId: string | null;
  status: 'idle' | 'loading' | 'playing' | 'paused' | 'error';
  /** 0 to 1. */
  progress: number;
}

const silent: SpeechState = { messageId: null, status: 'idle', progress: 0 };

/** What is read aloud. It goes on when the button that began it is gone, as the one in a menu is at once. */
export const SpeechStore = createStore<SpeechState>(() => silent);

let sound: Sound | undefined;
let synthesis: AbortController | undefined;

function stopSpeech(): void {
  synthesis?.abort();
  sound?.close();
  sound = undefined;
  SpeechStore.setState(silent);
}

/** What is read aloud stops when the caller goes, or another page covers it. */
export function useStopSpeechOnLeave(): void {
  const isActive = usePageIsActive();
  useEffect(() => (isActive ? stopSpeech : undefined), [isActive]);
}

const MAX_SPEECHES = 20;

/** What has been spoken since the page was opened: addresses by message, oldest first. */
const speeches = new Map<string, string>();

function cacheTtsObjectUrl(messageId: string, url: string): void {
  const [oldest] = speeches;
  if (oldest && speeches.size >= MAX_SPEECHES) {
    speeches.delete(oldest[0]);
    URL.revokeObjectURL(oldest[1]);
  }
  speeches.set(messageId, url);
}

async function fetchTtsStream({ text, characterId }: Speech, signal: AbortSignal): Promise<Blob> {
  const response = await authedFetch('/tts/synthesize-stream', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ text, characterId }),
    signal,
  });
  if (!response.ok) throw new Error(`TTS stream failed: ${response.status} ${await response.text()}`);
  return response.blob();
}

async function start(messageId: string, url: string): Promise<boolean> {
  sound?.close();
  SpeechStore.setState({ ...silent, messageId });
  sound = openSound(url, ({ phase, progress }) => SpeechStore.setState({ messageId, status: phase, progress }));
  return sound.play();
}

/** Reads a message aloud, or goes on where it was paused. */
export async function speak(speech: Speech): Promise<void> {
  const { messageId, text } = speech;
  const current = SpeechStore.getState();
  if (current.messageId === messageId && current.status === 'paused') return void sound?.play();
  stopSpeech();
  const { signal } = (synthesis = new AbortController());
  try {
    if (!text.trim()) throw new Error('文本内容为空');
    const known = speeches.get(messageId);
    if (known && (await start(messageId, known))) return;
    signal.throwIfAborted();
    speeches.delete(messageId);
    SpeechStore.setState({ messageId, status: 'loading' });
    const spoken = await fetchTtsStream(speech, signal);
    signal.throwIfAborted();
    const url = URL.createObjectURL(spoken);
    cacheTtsObjectUrl(messageId, url);
    if (!(await start(messageId, url))) throw new Error('播放失败');
  } catch (error) {
    if (signal.aborted) return;
    logger.warn('Reading aloud failed', error);
    SpeechStore.setState({ messageId, status: 'error' });
  }
}

/** One message, to be read aloud. */
export function useTtsPlayback(speech: Speech) {
  const { status, progress } = useStore(SpeechStore, (state) =>
    state.messageId === speech.messageId ? state : silent,
  );
  return { status, progress, play: () => speak(speech), pause: () => sound?.pause() };
}
