import { api } from '#core/http/request.ts';
import { loadOnce, sleep } from '#core/lib/async.ts';
import { nonEmptyText } from '#core/lib/read.ts';
import { loadScriptOnce } from '#core/platform/loadScriptOnce.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import type { ShareResource } from './shareResource.ts';

/** What the user is told, by what went wrong. */
const WECHAT_SHARE_MESSAGES = {
  sdk_load_failed: '微信分享组件加载失败，检查网络后重试',
  sdk_env_invalid: '当前环境不支持微信分享，请在已登记业务域名的 https 页面打开',
  network_error: '网络异常，稍后重试',
  ticket_error: '分享票据失效，请重试',
  invalid_params: '分享内容有点问题，请检查标题和图片',
  backend_error: '微信服务暂时异常，稍后重试',
  timeout: '没检测到已登录的 PC 微信，请先登录微信再试',
  rate_limited: '操作太频繁啦，歇一秒再试',
  no_permission: '该应用尚未获得分享权限，请检查开放平台配置',
  https_required: '需要在 https 页面才能分享',
  domain_error: '当前域名未在微信开放平台登记为业务域名',
  unsupported_client: '当前微信客户端版本过低，请升级到 4.1.0 以上',
  unknown: '分享失败了，待会儿再试试',
};

type WechatShareFailure = keyof typeof WECHAT_SHARE_MESSAGES;

const failuresByErrcode = new Map<number, WechatShareFailure>([
  [1, 'sdk_env_invalid'],
  [2, 'network_error'],
  [3, 'ticket_error'],
  [4, 'invalid_params'],
  [5, 'backend_error'],
  [6, 'timeout'],
  [8, 'rate_limited'],
  [-11029, 'ticket_error'],
  [-11032, 'domain_error'],
  [-11033, 'https_required'],
  [-11034, 'no_permission'],
  [-11036, 'unsupported_client'],
]);

class WechatPcShareError extends Error {
  override readonly name = 'WechatPcShareError';
  readonly code: WechatShareFailure;

  constructor(code: WechatShareFailure, message: string = code) {
    super(message);
    this.code = code;
  }
}

/** WeChat's script for pages on a PC; it talks to the WeChat that runs beside the browser. */
interface WechatOpenSdk {
  ready?: boolean;
  onReady?: () => void;
  shareLink: (link: {
    appid: string;
    ticket: string;
    txt: string;
    desc: string;
    thumburl: string;
    url: string;
    scene: 'chat' | 'timeline';
  }) => Promise<{ errcode: number; errmsg?: string }>;
}

declare global {
  interface Window {
    wxopensdk?: WechatOpenSdk;
  }
}

const SDK_START_MS = 10_000;

const loadSdkScript = loadScriptOnce(
  nonEmptyText(import.meta.env.VITE_WECHAT_OPEN_SDK_URL) ?? '',
  'The WeChat open SDK could not be loaded',
);

const loadWechatOpenSdk = loadOnce(async () => {
  if (!window.wxopensdk) await loadSdkScript().catch(() => {});
  const sdk = window.wxopensdk;
  if (!sdk) throw new WechatPcShareError('sdk_load_failed');
  if (!sdk.ready) {
    const isReady = new Promise<void>((done) => (sdk.onReady = done));
    // Where no WeChat answers, it never becomes ready.
    const isLate = sleep(SDK_START_MS).then(() => Promise.reject(new WechatPcShareError('timeout')));
    await Promise.race([isReady, isLate]);
  }
  return sdk;
});

/** Each share needs a ticket of its own. */
const requestWechatShareTicket = () =>
  api.post<{ appId: string; ticket: string }>('/api/v1/admin/wechat-share/ticket', {}).catch(() => {
    throw new WechatPcShareError('ticket_error');
  });

async function shareToWechatPc({ title, description = '', url, thumbUrl }: ShareResource, scene: 'chat' | 'timeline') {
  if (!title || !url) throw new WechatPcShareError('invalid_params');
  const { appId, ticket } = await requestWechatShareTicket();
  if (!appId || !ticket) throw new WechatPcShareError('invalid_params');
  const sdk = await loadWechatOpenSdk();
  const picture = thumbUrl || `${window.location.origin}/icon-192.png`;
  const link = { appid: appId, ticket, txt: title, desc: description, thumburl: picture, url, scene };
  const { errcode, errmsg } = await sdk.shareLink(link);
  if (errcode !== 0) throw new WechatPcShareError(failuresByErrcode.get(errcode) ?? 'unknown', errmsg);
}

export const WECHAT_OPENED = '已调起微信分享';

/** Hands a link to the WeChat on this computer, for a chat or for the moments; gives what to tell the user. */
export async function shareResourceToWechat(resource: ShareResource, scene: 'session' | 'timeline'): Promise<string> {
  if (runtimeConfig.platform === 'android' || runtimeConfig.platform === 'ios') return '当前环境暂不支持分享';
  try {
    await shareToWechatPc(resource, scene === 'session' ? 'chat' : 'timeline');
    return WECHAT_OPENED;
  } catch (error) {
    return WECHAT_SHARE_MESSAGES[error instanceof WechatPcShareError ? error.code : 'unknown'];
  }
}
