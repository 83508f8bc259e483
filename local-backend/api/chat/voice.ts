import * as v from 'valibot';
import type { VoicePreset } from '#core/api/voice.ts';
import { completeCall, refuseCall, startCall } from '../../characters/modelCalls.ts';
import { blendTimbres, characterTimbre, timbreOf } from '../../characters/timbre.ts';
import { hum, PLAIN_TIMBRE, type Timbre } from '../../characters/tone.ts';
import { characters, personalized } from '../../records/characters.ts';
import { fileUrl, storeFile } from '../../records/files.ts';
import { voicesFor } from '../../records/voices.ts';
import { say } from '../../server/context.ts';
import { sendFrame, type Connection, type FrameTable } from '../../server/hub.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import type { User } from '../../server/users.ts';

const STREAM_CHUNK = 8192;
const CHUNKS_PER_WORD = 3;

const between = (min: number, max: number) => v.pipe(v.number(), v.minValue(min), v.maxValue(max));

const Preview = v.object({
  text: v.string(),
  voiceId: v.optional(v.string()),
  timbreWeights: v.optional(
    v.pipe(v.array(v.object({ voiceId: v.string(), weight: between(1, 100) })), v.nonEmpty(), v.maxLength(4)),
  ),
  vol: v.optional(between(0, 1), 1),
  speed: v.optional(between(0.5, 2), 1),
  pitch: v.optional(between(-12, 12), 0),
});
const Speech = v.object({ text: v.string(), characterId: v.nullish(v.string()) });
const RecordingFrame = v.object({ clientSessionId: v.string() });

function previewTimbre(user: User, request: v.InferOutput<typeof Preview>): Timbre {
  const { voiceId, timbreWeights, vol, speed, pitch } = request;
  const parts = (timbreWeights ?? (voiceId ? [{ voiceId, weight: 1 }] : [])).map((part) => {
    const voice = voicesFor(user).find(({ id }) => id === part.voiceId) ?? refuse(404, 'NOT_FOUND', '没有这个音色');
    return { timbre: timbreOf(voice), weight: part.weight };
  });
  const timbre = parts.length > 0 ? blendTimbres(parts) : PLAIN_TIMBRE;
  return { ...timbre, semitones: timbre.semitones + pitch, speed: timbre.speed * speed, volume: vol };
}

export const voiceRoutes = userRoutes({
  'GET /tts/voices': ({ user }): { previewProviderConfigured: boolean; voices: Partial<VoicePreset>[] } => ({
    previewProviderConfigured: true,
    voices: voicesFor(user).map(({ id, label, gender, ageGroup, category, library, sampleText }) => ({
      voiceId: id,
      label: say(label),
      gender,
      ageGroup,
      category: say(category),
      library,
      sampleText: say(sampleText),
    })),
  }),

  'POST /tts/synthesize': async ({ user, readBody }) => {
    const request = readBody(Preview);
    const sound = hum(request.text, previewTimbre(user, request));
    return { fileUrl: fileUrl(await storeFile(user.id, new File([sound], 'preview.wav', { type: 'audio/wav' }))) };
  },

  'POST /tts/synthesize-stream': ({ user, readBody }) => {
    const { text, characterId } = readBody(Speech);
    const character = characters.get(characterId);
    const call = startCall('chat.speak', { userId: user.id, characterId });
    if (call.status === 'failed') return refuseCall(call);
    const sound = hum(text, characterTimbre(character && personalized(character, user.id)));
    completeCall(call);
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
