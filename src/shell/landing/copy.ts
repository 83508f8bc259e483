export type LandingLocale = 'zh-CN' | 'en';

export const landingLocaleFromPath = (path: string): LandingLocale => (path === '/en' ? 'en' : 'zh-CN');

export const LANDING_COPY = {
  'zh-CN': { nav: { enter: '进入 Vesk' }, footer: { tagline: '最像，而不是最好。' } },
  en: { nav: { enter: 'Enter Vesk' }, footer: { tagline: 'Most human-like, not most perfect.' } },
};

export const WECHAT_LANDING_COPY = {
  'zh-CN': {
    back: '返回首页',
    statusLabel: 'OpenClaw 合规接入',
    statusHint: '腾讯官方协议',
    title: '让角色出 app，',
    title2: '进你的',
    highlight: '微信。',
    desc: '私聊、群聊、主动消息。基于腾讯官方 OpenClaw / iLink 协议，不逆向、不 hack。',
    cta: '立即体验',
  },
  en: {
    back: 'Back home',
    statusLabel: 'Built on OpenClaw',
    statusHint: "Tencent's official API",
    title: 'Take your characters',
    title2: 'into your',
    highlight: 'WeChat.',
    desc: "DMs, group chats, proactive messages — via Tencent's official OpenClaw / iLink. Not reverse-engineered.",
    cta: 'Try it now',
  },
};
