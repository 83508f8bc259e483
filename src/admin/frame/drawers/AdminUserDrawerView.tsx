import type { AdminUserConversation, AdminUserDetailRecord } from '#core/api/admin/users.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useAdminDrawerLabel } from '../entities/drawerStack.tsx';
import { useAdminUser } from '../entities/entityQueries.ts';
import { getAdminEntityHref } from '../entities/refs.ts';
import { formatAdminRelativeTime } from '../formats.ts';
import { AdminBadge } from '../widgets/AdminBadge.tsx';
import { AdminFacts } from '../widgets/AdminFacts.tsx';
import { AdminQueryState } from '../widgets/AdminQueryState.tsx';
import { AdminEntityChip } from './AdminEntityChip.tsx';
import { InitialAvatar } from './InitialAvatar.tsx';
import { ChipSection, DrawerHeader, DrawerView, timeFact } from './viewParts.tsx';

export function AdminUserDrawerView({ userId, drawerIndex }: { userId: string; drawerIndex: number }) {
  const query = useAdminUser(userId);
  useAdminDrawerLabel(query.data?.nickname ?? query.data?.email, drawerIndex);
  return <AdminQueryState query={query}>{(user) => <UserView user={user} />}</AdminQueryState>;
}

function UserView({ user }: { user: AdminUserDetailRecord }) {
  const { admin } = useI18n();
  const privateChats = user.conversations.filter((chat) => chat.type === 'private' && chat.isPrimary && chat.agentId);
  const groupChats = user.conversations.filter(({ type }) => type === 'group');
  return (
    <DrawerView>
      <DrawerHeader
        avatar={
          <InitialAvatar src={user.avatarUrl} name={user.nickname ?? user.email ?? ''} className="size-12 text-lg" />
        }
        name={user.nickname ?? '-'}
        badge={
          <AdminBadge variant={user.status === 'ACTIVE' ? 'success' : 'destructive'}>
            {admin.user_status_label(user.status)}
          </AdminBadge>
        }
        sub={user.email}
        href={getAdminEntityHref({ kind: 'user', id: user.id })}
      />
      <AdminFacts
        className="grid-cols-3"
        facts={[
          ['权限', admin.role_label(user.role)],
          ['在线', user.isOnline ? '在线' : '离线'],
          ['会话数', user.sessionCount],
          ['额度余额', user.grainAccount?.totalBalance ?? 0],
          ['最近活跃', timeFact(user.lastActiveAt)],
          ['注册时间', timeFact(user.createdAt)],
        ]}
      />
      <ChipSection title="实例化角色" emptyText="暂无角色">
        {user.characterAgents.map(({ currentStatus, ...agent }) => (
          <AdminEntityChip key={agent.id} kind="characterAgent" {...agent} sub={currentStatus ?? '无状态'} />
        ))}
      </ChipSection>
      <ChipSection title="角色模板" emptyText="暂无模板">
        {user.characterTemplates.map(({ visibility, status, ...template }) => (
          <AdminEntityChip key={template.id} kind="characterTemplate" {...template} sub={`${visibility} · ${status}`} />
        ))}
      </ChipSection>
      <ChipSection title="私聊" emptyText="暂无私聊">
        {privateChats.map(conversationChip)}
      </ChipSection>
      <ChipSection title="群聊" emptyText="暂无群聊">
        {groupChats.map(conversationChip)}
      </ChipSection>
    </DrawerView>
  );
}

function conversationChip({ id, name, avatarUrl, lastMessagePreview, lastMessageAt }: AdminUserConversation) {
  const preview = lastMessagePreview ?? '无消息';
  const sub = lastMessageAt ? `${preview} · ${formatAdminRelativeTime(lastMessageAt)}` : preview;
  return <AdminEntityChip key={id} kind="conversation" id={id} name={name} avatarUrl={avatarUrl} sub={sub} />;
}
