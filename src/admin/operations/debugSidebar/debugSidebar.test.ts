import { expect, test } from 'vitest';
import type { LlmTraceRecord } from '#core/api/admin/traces.ts';
import type { Loose } from '#core/lib/read.ts';
import { buildAgentOverviewOptions } from './calls/agentOptions.ts';
import { resolveDebugContext } from './debugContext.ts';
import { applyLlmTraceEvent, filterLiveTraces, mergeTraces } from './liveTraces.ts';
import { toolCallEntries } from './tools/toolCallEntries.ts';

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();
const started = (traceId: string, fields: Loose = {}) => ({
  type: 'started',
  traceId,
  startedAt: hoursAgo(0),
  ...fields,
});
const after = (...events: Loose[]) => events.reduce(applyLlmTraceEvent, []);
const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id);

test('the live list keeps the last 100 calls, and no call whose start it missed', () => {
  const starts = Array.from({ length: 101 }, (_, index) => started(String(index)));
  const ids = idsOf(after(...starts, { type: 'completed', traceId: 'unseen' }));
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([100, '100', '1']);
});

test('an ending changes only what it tells, and a second start runs the call again in its place', () => {
  const events = [
    started('a'),
    started('b'),
    { type: 'failed', traceId: 'a', latencyMs: 5 },
    { type: 'completed', traceId: 'a', latencyMs: null, inputTokens: 0 },
  ];
  expect(after(...events)[1]).toMatchObject({ id: 'a', status: 'completed', latencyMs: 5, inputTokens: 0 });
  expect(after(...events, started('a'))[1]).toMatchObject({ id: 'a', status: 'running', latencyMs: null });
});

test.each([
  { recorded: 'running', live: [{ type: 'completed', traceId: 'a' }], shown: 'completed' },
  { recorded: 'running', live: [], shown: 'running' },
  { recorded: 'failed', live: [], shown: 'failed' },
])(
  'a call recorded as $recorded shows once, as $shown, with its name from the history',
  ({ recorded, live, shown }) => {
    const history = after(started('a')).map((record): LlmTraceRecord => ({
      ...record,
      status: recorded,
      characterName: 'Kojo',
    }));
    expect(mergeTraces(history, after(started('a'), ...live))).toMatchObject([
      { status: shown, characterName: 'Kojo' },
    ]);
  },
);

test('a call that ends leaves the running ones, though their history still lists it', () => {
  const history = after(started('a'), started('b'));
  const live = after(started('a'), { type: 'completed', traceId: 'a' });
  expect(idsOf(mergeTraces(history, live, { status: 'running' }))).toEqual(['b']);
});

test('live calls pass the same filters as the history', () => {
  const records = after(started('old', { startedAt: hoursAgo(25) }), started('new', { conversationId: 'here' }));
  expect(idsOf(filterLiveTraces(records, {}))).toEqual(['new', 'old']);
  expect(idsOf(filterLiveTraces(records, { window: '24h' }))).toEqual(['new']);
  expect(idsOf(filterLiveTraces(records, { conversationId: 'here' }))).toEqual(['new']);
  expect(filterLiveTraces(records, { status: 'failed' })).toEqual([]);
});

test('a tool call has failed with an error, and is done with any output', () => {
  const toolCalls = [{ id: 'waits' }, { id: 'null', output: null }, { id: 'both', output: 1, error: 'No' }];
  const records = after(started('a', { conversationId: 'here' }), { type: 'failed', traceId: 'a', toolCalls });
  expect(toolCallEntries(records, 'here').map(({ status }) => status)).toEqual(['running', 'completed', 'failed']);
  expect(toolCallEntries(records, 'elsewhere')).toEqual([]);
});

test.each([
  ['/messages/path', 'active', { conversationId: 'active', label: '当前私聊' }],
  ['/chat/group/path/members', null, { conversationId: 'path', label: '当前群聊' }],
  ['/character/kojo/notebook', 'active', { conversationId: null, characterId: 'kojo' }],
  ['/character/kojo/edit', null, { kind: 'none' }],
  ['/messages', 'active', { kind: 'none' }],
])('the context of %s', (path, activeId, context) =>
  expect(resolveDebugContext(path, activeId)).toMatchObject(context),
);

test('agents are sorted by recent calls, then by all calls, and pinned ones are always listed', () => {
  const options = buildAgentOverviewOptions([
    { agentName: 'network_search', recentCount: 0, totalCount: 9 },
    { agentName: 'unheard_of', recentCount: 1, totalCount: 1 },
  ]);
  expect(options.map(({ agentName }) => agentName)).toEqual(['unheard_of', 'network_search', 'proactive_message']);
});
