import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { getNotificationPrefs } from '#core/status/notificationPrefs.ts';

type Arrival = { kind: 'conversation-message'; conversationId: string } | { kind: 'notification-created' };
export type ForegroundCue = Arrival & { id: string; createdAt: number };

interface ForegroundCueState {
  /** What has arrived and was not announced yet, oldest first. */
  queue: ForegroundCue[];
  enqueue: (arrival: Arrival) => ForegroundCue;
  shift: (id: string) => void;
  reset: () => void;
}

const ARRIVAL_CUE_MIN_INTERVAL_MS = 3000;

/** How long later arrivals of the same source join the one that waits. */
const dedupeWindows = { 'conversation-message': 2000, 'notification-created': 500 };

const sourceOf = (arrival: Arrival) =>
  arrival.kind === 'conversation-message' ? `conv:${arrival.conversationId}` : 'notif';

let count = 0;

export const ForegroundCueStore = createStore<ForegroundCueState>()((set, get) => ({
  queue: [],
  enqueue(arrival) {
    const now = Date.now();
    const waiting = get().queue.findLast((cue) => sourceOf(cue) === sourceOf(arrival));
    if (waiting && now - waiting.createdAt < dedupeWindows[arrival.kind]) return waiting;
    const cue = { ...arrival, id: `foreground-cue-${++count}`, createdAt: now };
    set(({ queue }) => ({ queue: [...queue, cue] }));
    return cue;
  },
  shift: (id) => set(({ queue }) => ({ queue: queue.filter((cue) => cue.id !== id) })),
  reset() {
    count = 0;
    set({ queue: [] });
  },
}));

export const enqueueForegroundCue = (arrival: Arrival): ForegroundCue => ForegroundCueStore.getState().enqueue(arrival);

/** Announces what arrives while the page is in front, one after another. */
export function useForegroundCues(): void {
  const cue = useStore(ForegroundCueStore, ({ queue }) => queue[0]);
  const openConversationId = useStore(ChatRuntimeStore, (state) => state.conversationId);

  useEffect(() => {
    if (!cue) return;
    const isInView = cue.kind === 'conversation-message' && cue.conversationId === openConversationId;
    if (document.visibilityState !== 'hidden' && !isInView) playArrivalCue();
    ForegroundCueStore.getState().shift(cue.id);
  }, [cue, openConversationId]);
}

let lastCueAt = 0;

export function playArrivalCue(): void {
  const { soundOnArrive, vibrateOnArrive } = getNotificationPrefs();
  const now = Date.now();
  if (now - lastCueAt < ARRIVAL_CUE_MIN_INTERVAL_MS || !(soundOnArrive || vibrateOnArrive)) return;
  lastCueAt = now;
  if (soundOnArrive) playArrivalTone();
  if (vibrateOnArrive) vibrateArrival();
}

let audioContext: AudioContext | undefined;

function getSharedAudioContext(): AudioContext | undefined {
  try {
    audioContext ??= new AudioContext();
  } catch {
    // No audio here.
  }
  return audioContext;
}

/** Two short rising notes. */
function playArrivalTone(): void {
  const context = getSharedAudioContext();
  if (!context) return;
  if (context.state === 'suspended')
    context.resume().catch((error: unknown) => console.warn('[notification-feedback] audio resume failed', error));
  const start = context.currentTime;
  const gain = context.createGain();
  gain.gain.setValueAtTime(0.0001, start);
  gain.gain.exponentialRampToValueAtTime(0.25, start + 0.02);
  gain.gain.exponentialRampToValueAtTime(0.0001, start + 0.4);
  gain.connect(context.destination);
  for (const [frequency, from, to] of [
    [880, 0, 0.18],
    [1320, 0.12, 0.34],
  ] as const) {
    const note = new OscillatorNode(context, { type: 'sine', frequency });
    note.connect(gain);
    note.start(start + from);
    note.stop(start + to);
  }
}

function vibrateArrival(): void {
  // Not every browser has it.
  (navigator as Partial<Navigator>).vibrate?.([60, 40, 60]);
}
