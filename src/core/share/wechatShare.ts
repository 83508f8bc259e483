import { drawFitted, loadImage } from '#core/media/canvas.ts';
import { getShellPlugin } from '#core/platform/runtime.ts';

/** Sharing from the phone shell. No screen offers it yet. @reserved */
type Scene = 'session' | 'timeline';

interface WebpageContent {
  url: string;
  title: string;
  description?: string;
  thumb?: string;
}

interface MiniProgramContent extends WebpageContent {
  userName: string;
  path: string;
  miniProgramType?: number;
}

type Share = (parameters: object) => Promise<{ success: boolean; code?: string }>;

interface WechatSharePlugin {
  isWXAppInstalled: () => Promise<{ installed: boolean }>;
  registerApp: (app: { appId: string; universalLink: string }) => Promise<void>;
  shareText: Share;
  shareImage: Share;
  shareWebpage: Share;
  shareMiniProgram: Share;
}

/** What users are told; nothing when they called it off themselves. */
const messages = new Map<string, string | null>([
  ['wx_not_installed', '还没装微信哦，先去装一个吧'],
  ['plugin_unavailable', '当前环境暂不支持分享'],
  ['app_not_registered', '分享功能还在配置中，稍后再试'],
  ['thumb_too_large', '这张图太大啦，换一张试试'],
  ['invalid_params', '分享内容有点问题，请重试'],
  ['user_cancelled', null],
  ['wx_denied', '微信拒绝了这次分享'],
]);

export class WechatShareError extends Error {
  override readonly name = 'WechatShareError';
  readonly code: string;

  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

export function friendlyMessage(error: unknown): string | null {
  const message = error instanceof WechatShareError ? messages.get(error.code) : undefined;
  return message === undefined ? '分享失败了，待会儿再试试' : message;
}

const getPlugin = () => getShellPlugin<WechatSharePlugin>('WechatShare');

function requirePlugin(): WechatSharePlugin {
  const plugin = getPlugin();
  if (!plugin) throw new WechatShareError('plugin_unavailable');
  return plugin;
}

/** @reserved */
export const isWechatSharePluginAvailable = (): boolean => getPlugin() !== undefined;

/** Sharing is switched off for now, so there is nothing to prepare at the start either. @reserved */
export const isWechatShareEnabled = (): boolean => false;
export const bootstrapWechatShare = async (): Promise<void> => {};

export async function isWXAppInstalled(): Promise<boolean> {
  try {
    return (await requirePlugin().isWXAppInstalled()).installed;
  } catch {
    return false;
  }
}

export const registerWechatApp = async (appId: string, universalLink: string): Promise<void> =>
  requirePlugin().registerApp({ appId, universalLink });

async function send(share: (plugin: WechatSharePlugin) => ReturnType<Share>): Promise<void> {
  const plugin = requirePlugin();
  const { success, code } = await share(plugin).catch(() => ({ success: false, code: undefined }));
  if (!success) throw new WechatShareError(code || 'unknown');
}

/** WeChat's limits in bytes. */
const limits = { title: 512, description: 1024, text: 10 * 1024, url: 10 * 1024 };
const thumbnailLimit = 31 * 1024;

function check(required: readonly string[], limited: Partial<Record<keyof typeof limits, string>>): void {
  const bytes = (value = '') => new TextEncoder().encode(value).length;
  const isTooLong = (Object.keys(limits) as (keyof typeof limits)[]).some(
    (name) => bytes(limited[name]) > limits[name],
  );
  if (isTooLong || required.includes('')) throw new WechatShareError('invalid_params');
}

const withoutDataHead = (source: string) =>
  source.startsWith('data:') ? source.slice(source.indexOf(',') + 1) : source;

async function shrink(source: string): Promise<string | undefined> {
  const image = await loadImage(source.startsWith('data:') ? source : `data:image/png;base64,${source}`);
  for (const side of [200, 160, 120, 80]) {
    const canvas = drawFitted(image, side, side);
    if (!canvas) return undefined;
    for (const quality of [0.8, 0.65, 0.5]) {
      const base64 = withoutDataHead(canvas.toDataURL('image/jpeg', quality));
      if (atob(base64).length <= thumbnailLimit) return base64;
    }
  }
  throw new WechatShareError('thumb_too_large');
}

/** A JPEG that WeChat accepts. A picture that cannot be read leaves the share without one. */
async function prepareThumbnail(source: string | undefined): Promise<string | undefined> {
  try {
    return source ? await shrink(source) : undefined;
  } catch (error) {
    if (error instanceof WechatShareError) throw error;
    return undefined;
  }
}

export async function shareTextToWechat(content: { scene: Scene; text: string }): Promise<void> {
  if (content.scene === 'timeline') throw new WechatShareError('invalid_params');
  check([content.text], { text: content.text });
  await send((plugin) => plugin.shareText(content));
}

export async function shareImageToWechat(content: { scene: Scene; image: string; thumb?: string }): Promise<void> {
  const { scene, image, thumb = image } = content;
  check([image], {});
  const thumbBase64 = await prepareThumbnail(thumb);
  await send((plugin) => plugin.shareImage({ scene, imageBase64: withoutDataHead(image), thumbBase64 }));
}

export async function shareWebpageToWechat(content: { scene: Scene } & WebpageContent): Promise<void> {
  const { scene, url, title, description, thumb } = content;
  check([url, title], { url, title, description });
  const thumbBase64 = await prepareThumbnail(thumb);
  await send((plugin) => plugin.shareWebpage({ scene, url, title, description, thumbBase64 }));
}

export async function shareMiniProgramToWechat(content: MiniProgramContent): Promise<void> {
  const { userName, path, url, title, description, thumb, miniProgramType = 0 } = content;
  check([userName, path, url, title], { url, title, description });
  const shared = { scene: 'session', userName, path, url, title, description, miniProgramType };
  const thumbBase64 = await prepareThumbnail(thumb);
  await send((plugin) => plugin.shareMiniProgram({ ...shared, thumbBase64 }));
}
