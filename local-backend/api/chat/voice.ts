import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { hum } from '../../characters/tone.ts';
import { fileUrl, storeFile } from '../../records/files.ts';
import { say } from '../../server/context.ts';
import { sendFrame, type Connection, type FrameTable } from '../../server/hub.ts';
import { userRoutes } from '../../server/router.ts';

const STREAM_CHUNK = 8192;
/** So many pieces of sound bring the next word of the preview. */
const CHUNKS_PER_WORD = 3;

const Speech = v.object({ text: v.string() });
const RecordingFrame = v.object({ clientSessionId: v.string() });

const voices = [
  { voiceId: 'voice-female', label: { zh: '温和女声', en: 'Gentle woman' }, gender: 'female', ageGroup: 'adult' },
  { voiceId: 'voice-male', label: { zh: '沉稳男声', en: 'Calm man' }, gender: 'male', ageGroup: 'adult' },
  { voiceId: 'voice-other', label: { zh: '轻快声线', en: 'Light voice' }, gender: 'neutral', ageGroup: 'young' },
];

export const voiceRoutes = userRoutes({
  'GET /tts/voices': () => ({
    previewProviderConfigured: true,
    voices: voices.map((voice) => ({ ...voice, label: say(voice.label), library: 'official' })),
  }),

  'POST /tts/synthesize': async ({ user, readBody }) => {
    const sound = new File([hum(readBody(Speech).text)], `${randomUUID()}.wav`, { type: 'audio/wav' });
    return { fileUrl: fileUrl(await storeFile(user.id, sound)) };
  },

  'POST /tts/synthesize-stream': ({ readBody }) => {
    const sound = hum(readBody(Speech).text);
    let at = 0;
    const stream = new ReadableStream<Uint8Array>({
      pull(controller) {
        controller.enqueue(sound.subarray(at, (at += STREAM_CHUNK)));
        if (at >= sound.length) controller.close();
      },
    });
    return new Response(stream, { headers: { 'Content-Type': 'audio/wav' } });
  },
});

/** Recordings that are being made, with the sound heard so far; nobody here understands it. */
const recordings = new WeakMap<Connection, { clientSessionId: string; chunks: number }>();

const previewWords = (): string[] => say({ zh: '这 就是 你 刚才 说 的 话', en: 'This is what you said' }).split(' ');

function preview(connection: Connection, count = Infinity): string {
  const words = previewWords().slice(0, count);
  return words.join(connection.context.language === 'zh' ? '' : ' ');
}

export const voiceFrames: FrameTable = {
  'voice.start': ({ readFrame, connection }) => {
    const { clientSessionId } = readFrame(RecordingFrame);
    recordings.set(connection, { clientSessionId, chunks: 0 });
    const payload = { clientSessionId, stage: 'capturing', pendingChunks: 0, revision: 0 };
    sendFrame(connection, { type: 'VOICE_PREVIEW_STATE', payload });
  },

  'voice.chunk': ({ readFrame, connection }) => {
    const { clientSessionId } = readFrame(RecordingFrame);
    const recording = recordings.get(connection);
    if (recording?.clientSessionId !== clientSessionId) return;
    const revision = Math.floor(++recording.chunks / CHUNKS_PER_WORD);
    if (recording.chunks % CHUNKS_PER_WORD || revision > previewWords().length) return;
    const payload = { clientSessionId, revision, text: preview(connection, revision) };
    sendFrame(connection, { type: 'VOICE_PREVIEW_PARTIAL', payload });
  },

  'voice.commit': ({ readFrame, connection }) => {
    const { clientSessionId } = readFrame(RecordingFrame);
    if (!recordings.delete(connection)) return;
    const revision = previewWords().length + 1;
    sendFrame(connection, {
      type: 'VOICE_PREVIEW_FINAL',
      payload: { clientSessionId, revision, text: preview(connection) },
    });
    sendFrame(connection, { type: 'VOICE_PREVIEW_STATE', payload: { clientSessionId, stage: 'final', revision } });
  },

  'voice.cancel': ({ readFrame, connection }) => {
    const { clientSessionId } = readFrame(RecordingFrame);
    recordings.delete(connection);
    const payload = { clientSessionId, stage: 'cancelled' };
    sendFrame(connection, { type: 'VOICE_PREVIEW_STATE', payload });
  },
};
