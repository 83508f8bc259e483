import { CornerDownRight, Database } from 'lucide-react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { ChainKey } from './chain.ts';
import { ChainList, ChainRow, RoutingModeBadge } from './ChainList.tsx';
import { useAdminEffectiveRouting, useAdminEffectiveTargetRouting } from './chainQueries.ts';

export function EffectiveRoutingPanel({ taskType, executionTargetKey }: ChainKey) {
  const texts = useI18n().admin.model_routing_meta;
  const ofTaskType = useAdminEffectiveRouting(executionTargetKey ? '' : taskType);
  const ofTarget = useAdminEffectiveTargetRouting(executionTargetKey, taskType);
  const query = executionTargetKey ? ofTarget : ofTaskType;
  const source = query.data?.data.length ? <SourceBadge source={query.data.source} /> : undefined;
  const loading = (
    <p className="text-muted flex items-center gap-2 text-xs">
      <Spinner />
      {texts.checking_effective}
    </p>
  );
  return (
    <AdminPanel isBare title="生效路由" testId="admin-routing-effective" actions={source}>
      <AdminQueryState query={query} loading={loading}>
        {({ data }) => (
          <ChainList emptyText={texts.no_effective_routing}>
            {data.map((entry, index) => (
              <ChainRow key={index} index={index}>
                <span className="min-w-0 flex-1 font-mono">
                  {entry.provider_id}/{entry.model_id}
                </span>
                <RoutingModeBadge mode={entry.routing_mode} />
              </ChainRow>
            ))}
          </ChainList>
        )}
      </AdminQueryState>
    </AdminPanel>
  );
}

function SourceBadge({ source }: { source: string }) {
  const texts = useI18n().admin.model_routing_meta;
  return source === 'database' ? (
    <AdminBadge variant="success">
      <Database />
      {texts.routing_source_database}
    </AdminBadge>
  ) : (
    <AdminBadge variant="warning">
      <CornerDownRight />
      {texts.routing_source_fallback}: {source}
    </AdminBadge>
  );
}
