import { mergeClassNames } from '#core/lib/classNames.ts';
import { ChannelBadge, type ChannelBadgeLook } from './ChannelBadge.tsx';

/** What the badge shows of a binding's state; without one, `connected` tells. */
export function wechatBadgeStyle(state?: string | null, connected = false) {
  switch (state || (connected ? 'online' : 'offline')) {
    case 'online':
      return { look: 'bg-wechat text-white', dot: 'bg-online', label: '微信在线' };
    case 'busy':
      return { look: 'bg-busy text-white', dot: 'bg-warning-soft', label: '微信重连中' };
    default:
      return { look: 'bg-raised text-muted', dot: null, label: '微信离线' };
  }
}

interface WechatBindingBadgeProps extends ChannelBadgeLook {
  connected?: boolean;
  state?: string | null;
  /** The character has never been brought into the user's WeChat. */
  unbound?: boolean;
}

export function WechatBindingBadge({ connected, state, unbound = false, className, size }: WechatBindingBadgeProps) {
  const { look, ...badge } = unbound ? { look: '', dot: null, label: '接入微信' } : wechatBadgeStyle(state, connected);
  return (
    <ChannelBadge {...badge} size={size} className={mergeClassNames(look, className)}>
      <svg viewBox="0 0 24 24" fill="currentColor" aria-hidden="true">
        <path d="M9 4C4.9 4 2 6.6 2 9.8c0 1.8.9 3.4 2.5 4.5L4 16.5l2.5-1.3c.8.2 1.6.3 2.4.3-.1-.4-.2-.9-.2-1.3 0-3.3 3.1-5.8 6.9-5.8h.5C15.5 5.7 12.5 4 9 4Z" />
        <path d="M22 14.3c0-2.7-2.7-4.8-6-4.8s-6 2.1-6 4.8 2.7 4.8 6 4.8c.7 0 1.4-.1 2-.3l2.1 1.1-.5-1.9c1.5-.9 2.4-2.2 2.4-3.7Z" />
      </svg>
    </ChannelBadge>
  );
}
