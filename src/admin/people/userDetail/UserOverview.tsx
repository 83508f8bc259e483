import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { AdminEntityLink } from '#admin/frame/entities/AdminEntityLink.tsx';
import { getAdminConversationHref } from '#admin/frame/entities/hrefs.ts';
import { getAdminEntityCollectionHref } from '#admin/frame/entities/refs.ts';
import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminFacts } from '#admin/frame/widgets/AdminFacts.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import type { AdminUserDetailRecord } from '#core/api/admin/users.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { GrowingRows } from '#shell/ui/GrowingRows.tsx';

const LINK = 'text-accent shrink-0 font-medium hover:underline';
const ROW = 'flex min-h-12 items-center justify-between gap-4 px-4 py-2';

const withTestId = (testId: string, text: string | null) => <span data-testid={testId}>{text ?? '-'}</span>;

export function UserOverview({ user }: { user: AdminUserDetailRecord }) {
  const { admin } = useI18n();
  const charactersHref = getAdminEntityCollectionHref('characterAgent', { ownerUserId: user.id });
  return (
    <div className="flex flex-col gap-6">
      <AdminFacts
        className="rounded-lg border p-4 lg:grid-cols-4"
        facts={[
          [admin.columns.email, withTestId('admin-user-detail-email', user.email)],
          [admin.phone, withTestId('admin-user-detail-phone', user.phone)],
          [admin.nickname, user.nickname],
          [admin.columns.role, admin.role_label(user.role)],
          [admin.columns.status, admin.user_status_label(user.status)],
          ['在线情况', user.isOnline ? '在线' : '离线'],
          ['引导状态', user.onboardingStatus],
          ['有效会话', user.sessionCount],
          [admin.invite_code, user.inviteCode],
          ['最近活跃', formatAdminDateTime(user.lastActiveAt)],
          [admin.columns.created_at, formatAdminDateTime(user.createdAt)],
          [admin.grain_balance, user.grainAccount?.totalBalance],
        ]}
      />

      <RecordList
        title={admin.characters}
        emptyText={admin.no_characters}
        action={
          <Link to={charactersHref ?? adminPaths.characters} className={LINK}>
            查看全部 ({user.characterAgents.length})
          </Link>
        }
      >
        {user.characterAgents.map(({ id, name, grainBalance }) => (
          <div key={id} className={ROW}>
            <AdminEntityLink entity={{ kind: 'characterAgent', id }} label={name} className="truncate" />
            <span className="text-muted shrink-0 tabular-nums">额度: {grainBalance}</span>
          </div>
        ))}
      </RecordList>

      <RecordList title="最近会话" emptyText="当前还没有会话。">
        {user.conversations.map(({ id, name, type, world, lastMessagePreview }) => (
          <div key={id} className={ROW}>
            <div className="min-w-0">
              <p className="truncate font-medium">
                {name}
                <span className="text-2xs text-muted ml-2 font-normal">
                  {type} · {world?.name || '-'}
                </span>
              </p>
              <p className="text-muted truncate">{lastMessagePreview ?? '暂无预览'}</p>
            </div>
            <Link
              to={getAdminConversationHref(id, user.id)}
              data-testid={`admin-user-conversation-messages-${id}`}
              className={LINK}
            >
              {type === 'group' ? '窥屏消息流' : '调试消息流'}
            </Link>
          </div>
        ))}
      </RecordList>

      <RecordList title={admin.recent_transactions} emptyText={admin.no_transactions}>
        {user.recentGrainTransactions.map(({ id, reason, createdAt, delta }) => (
          <div key={id} className={ROW}>
            <div className="min-w-0">
              <p className="wrap-anywhere">{reason}</p>
              <p className="text-2xs text-muted tabular-nums">{formatAdminDateTime(createdAt)}</p>
            </div>
            <span className={`font-medium tabular-nums ${delta >= 0 ? 'text-success' : ''}`}>
              {delta > 0 ? `+${delta}` : delta}
            </span>
          </div>
        ))}
      </RecordList>
    </div>
  );
}

interface RecordListProps {
  title: string;
  emptyText: string;
  /** Stands in place of the count. */
  action?: ReactNode;
  children: readonly ReactNode[];
}

/** A long list scrolls by itself, so that the next one stays in reach. */
const RecordList = ({ title, emptyText, action, children: rows }: RecordListProps) => (
  <AdminPanel isBare title={title} actions={action ?? <span className="text-muted tabular-nums">{rows.length}</span>}>
    {rows.length > 0 ? (
      <div className="max-h-[70dvh] divide-y overflow-y-auto rounded-lg border">
        <GrowingRows items={rows}>{(row) => row}</GrowingRows>
      </div>
    ) : (
      <p className="text-muted rounded-lg border py-6 text-center">{emptyText}</p>
    )}
  </AdminPanel>
);
