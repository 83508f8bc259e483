import { afterEach, expect, test, vi } from 'vitest';
import {
  friendlyMessage,
  isWXAppInstalled,
  registerWechatApp,
  shareImageToWechat,
  shareMiniProgramToWechat,
  shareTextToWechat,
  shareWebpageToWechat,
} from './wechatShare.ts';

afterEach(() => void vi.unstubAllGlobals());

const withPlugin = (answer: () => Promise<unknown>) => {
  const share = vi.fn(answer);
  const WechatShare = { shareText: share, shareImage: share, shareWebpage: share, shareMiniProgram: share };
  vi.stubGlobal('VeskShell', { platform: 'ios', Plugins: { WechatShare } });
  return share;
};

const page = { scene: 'session', url: 'https://vesk.test', title: '林深' } as const;
const failure = (share: Promise<void>) =>
  share.then(
    () => undefined,
    (error: unknown) => error,
  );

test('content over the limits never reaches WeChat', async () => {
  const share = withPlugin(async () => ({ success: true }));
  const refused = { code: 'invalid_params' };
  expect(await failure(shareTextToWechat({ scene: 'timeline', text: 'x' }))).toMatchObject(refused);
  expect(await failure(shareTextToWechat({ scene: 'session', text: '' }))).toMatchObject(refused);
  expect(await failure(shareWebpageToWechat({ ...page, title: '澜'.repeat(171) }))).toMatchObject(refused);
  expect(share).not.toHaveBeenCalled();
  await shareWebpageToWechat({ ...page, title: '澜'.repeat(170) });
  expect(share).toHaveBeenCalledTimes(1);
});

test('a picture that cannot be read is shared without a thumbnail', async () => {
  const share = withPlugin(async () => ({ success: true }));
  vi.stubGlobal(
    'Image',
    class {
      decode = () => Promise.reject(new Error('Broken'));
    },
  );
  await shareImageToWechat({ scene: 'timeline', image: 'data:image/png;base64,AAAA' });
  await shareMiniProgramToWechat({ ...page, userName: 'gh_1', path: '/a', thumb: 'AAAA' });
  expect(share.mock.calls).toEqual([
    [{ scene: 'timeline', imageBase64: 'AAAA', thumbBase64: undefined }],
    [expect.objectContaining({ scene: 'session', miniProgramType: 0, thumbBase64: undefined })],
  ]);
});

test('each failure has its words, and a share called off has none', async () => {
  const text = { scene: 'session', text: 'x' } as const;
  const words = async (answer: () => Promise<unknown>) => {
    withPlugin(answer);
    return friendlyMessage(await failure(shareTextToWechat(text)));
  };
  expect(await words(async () => ({ success: false, code: 'user_cancelled' }))).toBeNull();
  expect(await words(async () => ({ success: false }))).toBe('分享失败了，待会儿再试试');
  expect(await words(() => Promise.reject(new Error('Crash')))).toBe('分享失败了，待会儿再试试');
  vi.unstubAllGlobals();
  expect(friendlyMessage(await failure(registerWechatApp('id', 'link')))).toBe('当前环境暂不支持分享');
  expect(await isWXAppInstalled()).toBe(false);
});
