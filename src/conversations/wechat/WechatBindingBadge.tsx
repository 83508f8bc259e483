import { mergeClassNames } from '#core/lib/classNames.ts';
import { ConnectionChip, type ConnectionChipProps } from './ConnectionChip.tsx';

const states = new Map([
  ['online', { label: '微信在线', look: 'bg-wechat text-white', dot: 'bg-online' }],
  ['busy', { label: '微信重连中', look: 'bg-busy text-white', dot: 'bg-warning-soft' }],
]);

/** How a link is shown; any other state than these two is offline. */
export const wechatBadgeStyle = (state?: string | null, connected = false) =>
  states.get(state ?? (connected ? 'online' : '')) ?? { label: '微信离线', look: undefined, dot: undefined };

interface WechatBindingBadgeProps extends Pick<ConnectionChipProps, 'size' | 'className'> {
  connected?: boolean | undefined;
  state?: string | null | undefined;
  /** The character was never linked to WeChat. */
  unbound?: boolean;
}

/** How a character's link to the user's WeChat is. */
export function WechatBindingBadge({ connected, state, unbound, size, className }: WechatBindingBadgeProps) {
  const { label, look, dot } = wechatBadgeStyle(unbound ? 'offline' : state, connected);
  return (
    <ConnectionChip
      label={unbound ? '接入微信' : label}
      dot={dot}
      size={size}
      className={mergeClassNames(look, className)}
    >
      <WechatIcon />
    </ConnectionChip>
  );
}

const WechatIcon = () => (
  <svg viewBox="0 0 24 24" fill="currentColor" fillRule="evenodd" aria-hidden="true">
    <path d="M9 15.7A7.6 6.5 0 1 1 16.9 9.4 6.9 6 0 0 0 9 15.7ZM6.6 6.2a1 1 0 1 0 0 2 1 1 0 0 0 0-2Zm5.3 0a1 1 0 1 0 0 2 1 1 0 0 0 0-2Z" />
    <path d="M4.2 13.6 3.6 17.2 7.4 15.3Z" />
    <path d="M10 15.3a5.9 5 0 1 0 11.8 0 5.9 5 0 0 0-11.8 0Zm3.9-2.3a.8.8 0 1 0 0 1.6.8.8 0 0 0 0-1.6Zm4.1 0a.8.8 0 1 0 0 1.6.8.8 0 0 0 0-1.6Z" />
    <path d="M17.4 19.8 20.4 21.4 20 18.4Z" />
  </svg>
);
