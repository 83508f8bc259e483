import { expect, test } from 'vitest';
import { getAgentDescriptor } from './agentRegistry.ts';
import { parseTraceMessageBlocks } from './messageBlocks.ts';
import { buildTraceTags } from './traceTags.ts';

test.each([
  ['character-init', '初始化', 'tag tag-success tag-soft tag-sm'],
  ['character_init', '未知 Agent', 'tag tag-neutral tag-soft tag-sm'],
  ['constructor', '未知 Agent', 'tag tag-neutral tag-soft tag-sm'],
])('the agent %s is shown as %s', (name, label, badgeClassName) => {
  expect(getAgentDescriptor(name)).toMatchObject({ label, badgeClassName });
});

test.each([
  [{}, null, []],
  [{ agentName: 'proactive' }, null, ['主动消息', '任务思考']],
  [{ triggerType: 'proactive_message' }, null, ['主动消息']],
  [{ hasProactiveContext: true }, null, ['主动消息']],
  [{}, { triggerTier: 'p2_unfinished_thread' }, ['主动消息', 'P2 未完话题']],
  [{}, { triggerTier: 'p9' }, ['主动消息']],
  [{ triggerType: 'proactive_task' }, { triggerTier: 'p1_followup' }, ['主动消息', '任务思考', 'P1 跟进']],
])('a call %j with the context %j is tagged %j', (fields, proactiveContext, labels) => {
  const tags = buildTraceTags({ trace: { agentName: 'conversation', ...fields }, proactiveContext });
  expect(tags.map(({ label }) => label)).toEqual(labels);
});

const text = (value: string) => ({ kind: 'text', text: value });
const call = (input: string) => ({ kind: 'tool_use', id: 'c1', name: 'search', input });
const result = (content: string, toolCallId = 'c1') => ({ kind: 'tool_result', toolCallId, content });

test.each([
  [
    'hello\n[tool_use id=c1 name=search input={"q":[1]}]\n\n[tool_result for=c1] found 3\nthanks',
    [text('hello'), call('{"q":[1]}'), result('found 3'), text('thanks')],
  ],
  [' \n\n', []],
  ['a\n\nb', [text('a\n\nb')]],
  [' [tool_result for=c1] x\n[Tool_result for=c1] x', [text('[tool_result for=c1] x\n[Tool_result for=c1] x')]],
  ['[tool_use id=c1 name=search input=open', [text('[tool_use id=c1 name=search input=open')]],
  ['[tool_result for=] x', [text('[tool_result for=] x')]],
  ['[tool_result for=a]b]c [d]', [result('c [d]', 'a]b')]],
  ['[tool_use id=c1 name=search input=]\r\n[tool_result for=c1]\r\n', [call(''), result('')]],
  ['[tool_result for=c1] x\r\n', [text('[tool_result for=c1] x')]],
])('the message %j is split into its blocks', (content, blocks) => {
  expect(parseTraceMessageBlocks(content)).toEqual(blocks);
});

test('huge lines that only look like markers are read within the time of a test', () => {
  const lines = [
    `[tool_use id=a name=b input=${']'.repeat(500_000)}${' '.repeat(500_000)}x`,
    `[tool_result for=${']'.repeat(1_000_000)} x\r`,
  ];
  expect(parseTraceMessageBlocks(lines.join('\n')).map(({ kind }) => kind)).toEqual(['text']);
});
