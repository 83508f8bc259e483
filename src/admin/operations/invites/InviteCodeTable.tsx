import { Check, Copy, Eye, Link2, Share2 } from 'lucide-react';
import { useMemo } from 'react';
import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { InviteCode } from '#core/api/admin/invites.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { ChannelName, InviteCodeBadge, listInviteCodeUsers } from './inviteParts.tsx';
import type { InviteCopying } from './useInviteCopying.ts';

const SHOWN_USERS = 2;

interface InviteCodeTableProps {
  codes: InviteCode[];
  copying: InviteCopying;
  isRevoking: boolean;
  onShare: (code: InviteCode) => void;
  onView: (code: InviteCode) => void;
  onRevoke: (code: InviteCode) => void;
}

export function InviteCodeTable({ codes, copying, isRevoking, onShare, onView, onRevoke }: InviteCodeTableProps) {
  const { columns: titles, invite_codes_meta: texts } = useI18n().admin;
  const columns = useMemo(
    (): AdminColumn<InviteCode>[] => [
      {
        id: 'code',
        header: titles.code,
        size: 220,
        cell: (code) => <CodeCell code={code} copying={copying} onShare={onShare} onView={onView} />,
      },
      { id: 'status', header: titles.status, size: 90, cell: (code) => <InviteCodeBadge code={code} /> },
      {
        id: 'channel',
        header: '渠道',
        size: 130,
        className: 'max-w-32',
        cell: ({ channelName, channelColor }) =>
          channelName ? <ChannelName name={channelName} color={channelColor} /> : '-',
      },
      {
        id: 'remark',
        header: texts.remark,
        size: 180,
        className: 'max-w-36',
        cell: ({ remark }) => remark ?? <span className="text-muted">{texts.no_remark}</span>,
      },
      {
        id: 'users',
        header: titles.used_by,
        size: 180,
        className: 'max-w-44',
        cell: (code) => <UsersCell code={code} />,
      },
      {
        id: 'uses',
        header: texts.usage_count,
        size: 80,
        align: 'right',
        cell: (code) => `${code.useCount}/${code.maxUses}`,
      },
      {
        id: 'createdAt',
        header: titles.created_at,
        size: 150,
        cell: ({ createdAt }) => formatAdminDateTime(createdAt),
      },
      {
        id: 'actions',
        header: <span className="sr-only">{texts.revoke}</span>,
        size: 80,
        cell: (code) =>
          code.status !== 'revoked' && (
            <AdminButton
              variant="ghost"
              size="xs"
              data-testid={`admin-invite-revoke-${code.id}`}
              disabled={isRevoking}
              onClick={() => onRevoke(code)}
            >
              {texts.revoke}
            </AdminButton>
          ),
      },
    ],
    [titles, texts, copying, isRevoking, onShare, onView, onRevoke],
  );
  return <AdminDataTable table={useAdminTable({ data: codes, columns })} />;
}

type CodeCellProps = Pick<InviteCodeTableProps, 'copying' | 'onShare' | 'onView'> & { code: InviteCode };

function CodeCell({ code, copying, onShare, onView }: CodeCellProps) {
  const texts = useI18n().admin.invite_codes_meta;
  const testId = (action: string) => `admin-invite-${action}-${code.id}`;
  return (
    <div className="flex items-center">
      <AdminButton
        variant="secondary"
        size="xs"
        title={texts.copy_hint}
        data-testid={testId('copy')}
        onClick={() => copying.copyCode(code)}
        className="mr-auto font-mono"
      >
        {code.code}
        {copying.copiedId === code.id ? <Check className="text-success" /> : <Copy className="text-muted" />}
      </AdminButton>
      <AdminIconButton
        label="复制邀请链接"
        icon={Link2}
        data-testid={testId('copy-link')}
        onClick={() => copying.copyLink(code)}
        className="ml-1"
      />
      <AdminIconButton
        label="转发到微信"
        icon={Share2}
        data-testid={testId('share-wechat')}
        onClick={() => onShare(code)}
      />
      <AdminIconButton
        label={texts.view_details}
        icon={Eye}
        data-testid={testId('view')}
        onClick={() => onView(code)}
      />
    </div>
  );
}

function UsersCell({ code }: { code: InviteCode }) {
  const texts = useI18n().admin.invite_codes_meta;
  const users = listInviteCodeUsers(code);
  if (users.length === 0) return '-';
  return (
    <div className="flex items-center gap-2">
      <div className="min-w-0 space-y-0.5">
        {users.slice(0, SHOWN_USERS).map(({ id, nickname, email, avatarUrl }) => (
          <div key={id} className="flex items-center gap-1.5">
            <Avatar size="xs" src={avatarUrl} name="" />
            <span className="truncate">{nickname ?? email ?? texts.user}</span>
          </div>
        ))}
      </div>
      {users.length > SHOWN_USERS && <span className="text-muted">+{users.length - SHOWN_USERS}</span>}
    </div>
  );
}
