import { Monitor } from 'lucide-react';
import { ChannelBadge, type ChannelBadgeLook } from './ChannelBadge.tsx';

interface DesktopPresence {
  connected?: boolean;
  online?: boolean;
  platform?: string;
}

const platformNames: Readonly<Record<string, string>> = { macos: 'Mac', windows: 'Windows' };

export function desktopConnectionLabel(presence?: DesktopPresence | null): string {
  if (!presence?.connected) return '桌面未连接';
  return `${platformNames[presence.platform ?? ''] ?? '桌面'} ${presence.online ? '已在线' : '已连接'}`;
}

/** Whether the character reaches the user's computer. */
export const DesktopConnectionBadge = ({
  presence,
  ...look
}: ChannelBadgeLook & { presence?: DesktopPresence | null }) => (
  <ChannelBadge
    {...look}
    label={desktopConnectionLabel(presence)}
    dot={presence?.connected ? (presence.online ? 'bg-online' : 'bg-offline') : null}
  >
    <Monitor />
  </ChannelBadge>
);
