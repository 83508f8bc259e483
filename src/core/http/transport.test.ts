import { afterEach, expect, it, vi } from 'vitest';

afterEach(() => void vi.unstubAllGlobals());

it('inside the phone shell requests go through its own client', async () => {
  const request = vi.fn<(request: object) => Promise<object>>(async () => ({ status: 200, data: { ok: true } }));
  vi.stubGlobal('VeskShell', { platform: 'ios', Plugins: { NativeHttp: { request } } });
  const { api } = await import('./request.ts');
  expect(await api.post('/feed', { text: '晚安' })).toEqual({ ok: true });
  expect(request.mock.lastCall?.[0]).toMatchObject({
    url: `${location.origin}/api/feed`,
    method: 'POST',
    headers: { 'X-Client-Platform': 'ios' },
    data: { text: '晚安' },
  });
  request.mockResolvedValueOnce({ status: 404, data: { message: 'Gone' } });
  await expect(api.get('/feed/1')).rejects.toMatchObject({ statusCode: 404, message: 'Gone' });
});
