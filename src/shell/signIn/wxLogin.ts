import { nonEmptyText } from '#core/lib/read.ts';
import { loadScriptOnce } from '#core/platform/loadScriptOnce.ts';

interface WxLoginOptions {
  self_redirect: boolean;
  id: string;
  appid: string;
  scope: string;
  redirect_uri: string;
  state: string;
  style: 'black' | 'white';
}

declare global {
  interface Window {
    /** WeChat's web login widget draws its QR code into the element with this id. */
    WxLogin?: new (options: WxLoginOptions) => unknown;
  }
}

const address =
  nonEmptyText(import.meta.env.VITE_WX_LOGIN_SCRIPT) ?? 'https://res.wx.qq.com/connect/zh_CN/htmledition/js/wxLogin.js';

const loadScript = loadScriptOnce(address, 'wxLogin sdk load failed');

/** Afterwards `window.WxLogin` is there. */
export const loadWxLoginSdk = async (): Promise<void> => (window.WxLogin ? undefined : loadScript());
