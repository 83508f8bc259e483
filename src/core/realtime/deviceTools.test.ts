import { beforeAll, expect, test, vi } from 'vitest';
import { FakeSocket } from '#core/testing/fakeSocket.ts';
import { handleToolInvoke, registerDesktopTools } from './deviceTools.ts';
import { realtimeSocket } from './socket.ts';

const bridge = vi.fn(async (command: string, args?: object): Promise<unknown> => ({ command, args }));

const invoke = async (name: string, args?: object) => {
  await handleToolInvoke({ type: 'TOOL_INVOKE', callId: 'call', name, args });
  const { type, callId, payload } = FakeSocket.last.sent.at(-1) ?? {};
  expect([type, callId]).toEqual(['TOOL_RESULT', 'call']);
  return payload;
};

beforeAll(() => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  FakeSocket.install();
  realtimeSocket.connect('t1');
  FakeSocket.last.open();
});

test('a device without tools says so', async () => {
  expect(await invoke('fs_read')).toEqual({
    ok: false,
    error: { code: 'TOOL_NOT_FOUND', message: 'Tool "fs_read" is not registered on this endpoint.' },
  });
});

test('the desktop announces its tools and passes on what they need', async () => {
  registerDesktopTools();
  expect(FakeSocket.last.sent.at(-1)?.['capabilities']).toHaveLength(9);
  expect(await invoke('fs_list', { path: '/' })).toMatchObject({ ok: false, error: { code: 'TOOL_EXEC_ERROR' } });

  vi.stubGlobal('VeskShell', { invoke: bridge });
  for (const [tool, args, command, passed] of [
    [
      'shell_exec',
      { program: 'ls', args: ['-l', 3, null, '/'] },
      'native_shell_exec',
      { program: 'ls', args: ['-l', '/'], cwd: null },
    ],
    ['workspace_create', { name: '  ' }, 'workspace_create', { name: null }],
    ['workspace_create', { name: ' notes ' }, 'workspace_create', { name: 'notes' }],
    ['workspace_list', undefined, 'workspace_list', undefined],
  ] as const)
    expect(await invoke(tool, args)).toEqual({ ok: true, result: { command, args: passed } });

  const message = 'Argument "content" must be a non-empty string.';
  expect(await invoke('fs_write', { path: '/a', content: '' })).toMatchObject({ ok: false, error: { message } });
  bridge.mockRejectedValueOnce('disk full');
  expect(await invoke('fs_list', { path: '/' })).toMatchObject({ ok: false, error: { message: 'disk full' } });
});
