import type { AdminCharacterAgent } from '#core/api/admin/characterAgents.ts';
import { useAdminDrawerLabel } from '../entities/drawerStack.tsx';
import { useAdminCharacterAgent } from '../entities/entityQueries.ts';
import { getAdminEntityHref } from '../entities/refs.ts';
import { AdminBadge } from '../widgets/AdminBadge.tsx';
import { AdminFacts } from '../widgets/AdminFacts.tsx';
import { AdminQueryState } from '../widgets/AdminQueryState.tsx';
import { AdminEntityChip } from './AdminEntityChip.tsx';
import { InitialAvatar } from './InitialAvatar.tsx';
import { AdminDrawerSection, DrawerHeader, DrawerView, timeFact } from './viewParts.tsx';

export function AdminCharacterAgentDrawerView({ agentId, drawerIndex }: { agentId: string; drawerIndex: number }) {
  const query = useAdminCharacterAgent(agentId);
  useAdminDrawerLabel(query.data?.displayName, drawerIndex);
  return <AdminQueryState query={query}>{(agent) => <AgentView agent={agent} />}</AdminQueryState>;
}

const AgentView = ({ agent }: { agent: AdminCharacterAgent }) => (
  <DrawerView>
    <DrawerHeader
      avatar={<InitialAvatar src={agent.avatarUrl} name={agent.displayName} className="size-12 text-lg" />}
      name={agent.displayName}
      badge={<AdminBadge>{agent.kind}</AdminBadge>}
      sub={agent.currentStatus || '无状态'}
      href={getAdminEntityHref({ kind: 'characterAgent', id: agent.id })}
    />
    <AdminFacts
      className="grid-cols-3"
      facts={[
        ['状态', agent.status],
        ['模式', agent.mode],
        ['性别', agent.gender],
        ['额度', agent.characterGrain],
        ['初始化', agent.initStatus],
        ['更新时间', timeFact(agent.updatedAt)],
      ]}
    />
    <AdminDrawerSection title="归属与血缘" scroll={false}>
      <AdminEntityChip kind="user" id={agent.ownerUserId} name={agent.ownerLabel ?? '归属用户'} sub="主人 / 归属用户" />
      <AdminEntityChip
        kind="characterTemplate"
        id={agent.sourceTemplateId}
        name={agent.sourceTemplateName ?? (agent.sourceTemplateId ? '源模板' : '无模板来源')}
        sub="源模板"
      />
    </AdminDrawerSection>
    {agent.interestTags.length > 0 && (
      <AdminDrawerSection title="兴趣标签" scroll={false}>
        <div className="flex flex-wrap gap-1.5 p-2">
          {agent.interestTags.map((tag, index) => (
            <AdminBadge key={index}>{tag}</AdminBadge>
          ))}
        </div>
      </AdminDrawerSection>
    )}
  </DrawerView>
);
