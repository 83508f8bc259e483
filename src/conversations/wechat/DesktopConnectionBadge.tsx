import { Monitor } from 'lucide-react';
import { ConnectionChip, type ConnectionChipProps } from './ConnectionChip.tsx';

interface DesktopPresence {
  connected?: boolean;
  online?: boolean;
  platform?: string;
}

const platforms = new Map([
  ['macos', 'Mac'],
  ['windows', 'Windows'],
]);

export function desktopConnectionLabel(presence: DesktopPresence | null | undefined): string {
  if (!presence?.connected) return '桌面未连接';
  const platform = platforms.get(presence.platform ?? '') ?? '桌面';
  return `${platform} ${presence.online ? '已在线' : '已连接'}`;
}

interface DesktopConnectionBadgeProps extends Pick<ConnectionChipProps, 'size' | 'className'> {
  presence: DesktopPresence | null | undefined;
}

/** Whether a character can reach the user's computer. */
export const DesktopConnectionBadge = ({ presence, ...props }: DesktopConnectionBadgeProps) => (
  <ConnectionChip
    {...props}
    label={desktopConnectionLabel(presence)}
    dot={presence?.connected ? (presence.online ? 'bg-online' : 'bg-offline') : undefined}
  >
    <Monitor />
  </ConnectionChip>
);
