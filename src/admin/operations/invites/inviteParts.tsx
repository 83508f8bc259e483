import { AdminBadge, type AdminBadgeVariant } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminSelect, type AdminSelectOption } from '#admin/frame/widgets/AdminSelect.tsx';
import type { InviteCode, InviteCodeUser } from '#core/api/admin/invites.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useAdminInviteCodeChannels } from './inviteQueries.ts';

/** Older records name their one user in fields of their own. */
export function listInviteCodeUsers(code: InviteCode): InviteCodeUser[] {
  if (code.usedUsers.length > 0 || !code.usedBy) return code.usedUsers;
  return [{ id: code.usedBy, email: code.usedByEmail, nickname: code.usedByName, avatarUrl: code.usedByAvatar }];
}

function pickInviteCodeBadge({ status, useCount, maxUses }: InviteCode): [labelKey: string, AdminBadgeVariant] {
  if (status === 'revoked') return ['revoked', 'warning'];
  if (status === 'expired') return ['expired', 'default'];
  return useCount > 0 && useCount >= maxUses ? ['used', 'success'] : ['unused', 'accent'];
}

export function InviteCodeBadge({ code }: { code: InviteCode }) {
  const texts = useI18n().admin.invite_codes_meta;
  const [labelKey, variant] = pickInviteCodeBadge(code);
  return <AdminBadge variant={variant}>{texts.status_label(labelKey)}</AdminBadge>;
}

export const ChannelName = ({ name, color }: { name: string; color: string | null }) => (
  <span className="flex min-w-0 items-center gap-1.5">
    {color && <span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: color }} />}
    <span className="truncate">{name}</span>
  </span>
);

interface ChannelSelectProps {
  'aria-label': string;
  testId: string;
  /** They stand before the channels. */
  firstOptions: AdminSelectOption[];
  value: string;
  onValueChange: (channelId: string) => void;
}

export function ChannelSelect({ firstOptions, ...props }: ChannelSelectProps) {
  const channels = useAdminInviteCodeChannels();
  const channelOptions = (channels.data ?? []).map(({ id, name }) => ({ value: id, label: name }));
  return <AdminSelect {...props} options={[...firstOptions, ...channelOptions]} optionsQuery={channels} />;
}
