import { afterEach, expect, test, vi } from 'vitest';
import { stubBackend } from '#core/testing/backend.ts';
import { qrDownloadFileName } from './qrPicture.ts';
import type { ShareResource } from './shareResource.ts';
import { shareResourceToWechat } from './wechatPcShare.ts';

const resource: ShareResource = {
  type: 'character',
  id: 'kojo',
  title: '科乔',
  url: 'https://vesk.test/p/character/kojo',
};

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('each way in which sharing through WeChat can end is told to the user', async () => {
  let ticket: number | object = 500;
  stubBackend(() => ticket);
  const share = () => shareResourceToWechat(resource, 'session');
  expect(await share()).toBe('分享票据失效，请重试');

  ticket = { appId: 'app', ticket: 'once' };
  const sdk = { ready: false, shareLink: vi.fn(async () => ({ errcode: 0 })) };
  vi.stubGlobal('wxopensdk', sdk);
  vi.useFakeTimers();
  const late = share();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await late, 'no WeChat runs on this computer').toBe('没检测到已登录的 PC 微信，请先登录微信再试');

  sdk.ready = true;
  expect(await share()).toBe('已调起微信分享');
  expect(sdk.shareLink).toHaveBeenCalledWith(
    expect.objectContaining({ txt: '科乔', thumburl: `${window.location.origin}/icon-192.png`, scene: 'chat' }),
  );
  sdk.shareLink.mockResolvedValue({ errcode: -11033 });
  expect(await share()).toBe('需要在 https 页面才能分享');
  sdk.shareLink.mockResolvedValue({ errcode: 7 });
  expect(await share()).toBe('分享失败了，待会儿再试试');
});

test.each([
  ['a b/c', 'a-b-c-qrcode.png'],
  ['  ', 'vesk-share-qrcode.png'],
])('the code of "%s" is saved as %s', (title, name) => {
  expect(qrDownloadFileName({ ...resource, title })).toBe(name);
});
