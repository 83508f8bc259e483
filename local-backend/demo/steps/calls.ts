import * as v from 'valibot';
import { responseSnapshotOf } from '../../characters/modelCalls.ts';
import { assemblePrompt } from '../../characters/prompt.ts';
import { modelRefOf } from '../../records/ai/providers.ts';
import { scenes } from '../../records/ai/registry.ts';
import { effectiveModel } from '../../records/ai/routing.ts';
import { characters } from '../../records/characters.ts';
import { conversations } from '../../records/conversations.ts';
import { messages, type Message } from '../../records/messages.ts';
import { errorCategories, traces, traceSnapshots, type Trace } from '../../records/traces.ts';
import { appErrors } from '../../server/appErrors.ts';
import { now, timeText } from '../../server/context.ts';
import { anyObject } from '../../server/schemas.ts';
import { Random } from '../random.ts';
import { demoList, timeOf } from '../read.ts';
import { sampleUsers } from '../sampleUsers.ts';

const DAY = 24 * 60 * 60 * 1000;
const DAYS = 30;
/** A call for every sample reply would slow the first start. */
const SHARE_WITH_CALL = 0.5;
const FAILURE_RATE = 0.03;
/** Only the latest calls keep their prompts. */
const SNAPSHOT_DAYS = 2;
const OUTAGE = { from: '-9 02:00', to: '-9 02:40', calls: 60 };
const APP_ERROR_COUNT = 3 * DAYS;

const Scene = v.object({
  key: v.string(),
  typical: v.object({ weight: v.number(), inputTokens: v.number(), outputTokens: v.number(), latencyMs: v.number() }),
});
const CallErrorKind = v.object({
  weight: v.number(),
  category: v.picklist(errorCategories),
  errorCode: v.nullable(v.string()),
  errorMessage: v.string(),
  latencyMs: v.number(),
  /** Only this model fails so. */
  modelRef: v.optional(v.string()),
});
const AppErrorKind = v.object({
  weight: v.number(),
  level: v.picklist(['error', 'warn']),
  source: v.string(),
  errorCode: v.string(),
  message: v.string(),
  stack: v.optional(v.string()),
  context: anyObject,
  requestMethod: v.optional(v.string()),
  requestPath: v.optional(v.string()),
  userId: v.optional(v.string()),
  typeNotifyFeishu: v.boolean(),
});

/** For each scene that a model serves: what its calls are like, and how they fail. */
function readCallKinds() {
  const errorKinds = demoList('models', 'llmErrorKinds', CallErrorKind);
  return demoList('models', 'scenes', Scene).flatMap(({ key, typical }) => {
    const routed = effectiveModel(key);
    if (!routed) return [];
    const route = {
      agentName: scenes.need(key).agentKey,
      executionTargetKey: key,
      providerId: routed.provider.id,
      modelId: routed.model.modelId,
    };
    const errors = errorKinds.filter(({ modelRef }) => !modelRef || modelRef === modelRefOf(routed.model));
    return { ...typical, route, errors };
  });
}
type CallKind = ReturnType<typeof readCallKinds>[number];
type CallError = v.InferOutput<typeof CallErrorKind>;

/** A reply of a sample conversation, around which a call was made. */
interface SampleReply {
  userId: string;
  reply: Message;
  endsAt: number;
}

function readSampleReplies(): SampleReply[] {
  return sampleUsers().flatMap(({ userHandle, characterId }) =>
    messages
      .of(`${userHandle}-${characterId}`)
      .map((reply) => ({ userId: userHandle, reply, endsAt: Date.parse(reply.createdAt) }))
      .filter(({ reply, endsAt }) => reply.sender.kind === 'agent' && endsAt > now() - DAYS * DAY),
  );
}

function randomCall(random: Random, kind: CallKind, { userId, reply, endsAt }: SampleReply, error?: CallError): Trace {
  const latencyMs = error?.latencyMs ?? random.around(kind.latencyMs);
  const call = {
    ...kind.route,
    id: random.id(),
    userId,
    characterId: reply.sender.id,
    conversationId: reply.conversationId,
    startedAt: timeText(endsAt - latencyMs),
    completedAt: timeText(endsAt),
    latencyMs,
  };
  if (error) {
    const { category: errorCategory, errorCode, errorMessage } = error;
    const tokens = { inputTokens: null, outputTokens: null, totalTokens: null };
    return { ...call, ...tokens, status: 'failed', errorCategory, errorCode, errorMessage };
  }
  const inputTokens = random.around(kind.inputTokens);
  const outputTokens = random.around(kind.outputTokens);
  return {
    ...call,
    status: 'completed',
    finishReason: 'stop',
    inputTokens,
    outputTokens,
    totalTokens: inputTokens + outputTokens,
    ...(call.executionTargetKey === 'chat.private' && { messageId: reply.id, triggerType: 'user_message' }),
  };
}

function randomOutage(random: Random, kinds: CallKind[], sampleReplies: SampleReply[]): Trace[] {
  const from = Date.parse(timeOf(OUTAGE.from));
  const to = Date.parse(timeOf(OUTAGE.to));
  const kind = kinds.find(({ route }) => route.executionTargetKey === 'chat.private');
  const errors = kind?.errors.filter(({ category }) => category === 'provider' || category === 'timeout') ?? [];
  const thatNight = sampleReplies.filter(({ endsAt }) => endsAt < to && endsAt > from - DAY / 4);
  return Array.from({ length: OUTAGE.calls }).flatMap(() => {
    const sampleReply = random.pick(thatNight);
    if (!kind || !sampleReply) return [];
    return randomCall(random, kind, { ...sampleReply, endsAt: random.between(from, to) }, random.pickByWeight(errors));
  });
}

function addSnapshots({ id, messageId, conversationId, characterId }: Trace): void {
  const reply = messages.get(messageId);
  const conversation = conversations.get(conversationId);
  const character = characters.get(characterId);
  if (!reply || !conversation || !character) return;
  const history = messages.of(conversation.id).filter(({ seq }) => seq < reply.seq);
  const promptSnapshot = assemblePrompt(conversation, character, history);
  traceSnapshots.put({ id, promptSnapshot, responseSnapshot: responseSnapshotOf(reply, 'stop') });
}

function addAppErrors(random: Random): void {
  const kinds = demoList('models', 'appErrorKinds', AppErrorKind);
  const times = Array.from({ length: APP_ERROR_COUNT }, () => now() - random.between(0, DAYS * DAY));
  for (const time of times.toSorted((a, b) => a - b)) {
    const kind = random.pickByWeight(kinds);
    if (!kind) continue;
    const { weight, ...error } = kind;
    appErrors.put({ ...error, id: random.id(), feishuDeliveryStatus: 'skipped', createdAt: timeText(time) });
  }
}

/** Thirty days of model calls around the sample users' talks, with one night's outage, and a few errors a day. */
export function loadCalls(): void {
  const random = new Random(9);
  const kinds = readCallKinds();
  const sampleReplies = readSampleReplies();
  const calls = sampleReplies.flatMap((sampleReply) => {
    const kind = random.next() < SHARE_WITH_CALL ? random.pickByWeight(kinds) : undefined;
    if (!kind) return [];
    const error = random.next() < FAILURE_RATE ? random.pickByWeight(kind.errors) : undefined;
    return randomCall(random, kind, sampleReply, error);
  });
  calls.push(...randomOutage(random, kinds, sampleReplies));
  const snapshotsFrom = timeText(now() - SNAPSHOT_DAYS * DAY);
  for (const call of calls.toSorted((a, b) => (a.startedAt < b.startedAt ? -1 : 1))) {
    traces.put(call);
    if (call.startedAt > snapshotsFrom) addSnapshots(call);
  }
  addAppErrors(random);
}
