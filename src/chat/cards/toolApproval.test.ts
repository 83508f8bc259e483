import { expect, test } from 'vitest';
import { parseToolApprovalRequest } from './toolApproval.ts';
import {
  alwaysAllowLabel,
  describeToolApprovalGrant,
  toolApprovalArgumentLines,
  toolApprovalCountdownText,
} from './toolApprovalTexts.ts';

const notice = {
  status: 'approval_required',
  ok: false,
  tool: 'shell_exec',
  approvalRequestId: 'a1',
  message: '我想看看',
  expiresAt: '2026-01-01T00:05:00Z',
};

test('a request for consent is found in a tool’s result, however deep', () => {
  expect(parseToolApprovalRequest(JSON.stringify(notice))).toEqual(notice);
  expect(parseToolApprovalRequest({ result: { ok: true, result: notice } })).toEqual(notice);
  for (const other of [
    '今晚来吗',
    [notice],
    { ...notice, ok: true },
    { ...notice, approvalRequestId: undefined },
    null,
  ])
    expect(parseToolApprovalRequest(other)).toBeNull();
});

test.each([
  ['shell_exec', { program: 'git', args: ['log', '-n', 3], cwd: '~' }, ['git log -n 3', '工作目录：~']],
  ['shell_exec', {}, ['未提供命令']],
  ['workspace_create', { name: '' }, ['新建工作区：未命名']],
  ['send_im_message', { content: '到了' }, ['发送到 未知渠道', '到了']],
  ['constructor', { a: 1 }, ['{\n  "a": 1\n}']],
])('the user sees what %s would do', (tool, args, lines) => {
  expect(toolApprovalArgumentLines(tool, args)).toEqual(lines);
});

test('what is left of the time, and what a grant for good covers', () => {
  const end = Date.parse(notice.expiresAt);
  const countdown = (left: number) => toolApprovalCountdownText(notice.expiresAt, end - left);
  expect([61_200, 400, -5000].map(countdown)).toEqual(['1:02 后自动过期', '0:01 后自动过期', '0:00 后自动过期']);

  const argsPattern = { program: 'git', timeout: 30, env: {} };
  expect(alwaysAllowLabel('shell_exec', argsPattern)).toBe('以后所有 program=git · timeout=30 一直允许');
  expect(alwaysAllowLabel('fs_write', {})).toBe('一直允许');
  const grant = { id: 'g1', toolName: 'shell_exec', deviceId: 'd1', argsPattern };
  const describe = (currentDeviceId: string) =>
    describeToolApprovalGrant({ grant, currentDeviceId, deviceNameMap: new Map([['d1', 'Mac']]) });
  expect([describe('d1'), describe('d2')]).toEqual([
    '任意角色 / 这台设备 · program=git · timeout=30',
    '任意角色 / Mac · program=git · timeout=30',
  ]);
});
