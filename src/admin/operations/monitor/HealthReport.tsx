import { CircleCheck, CircleX, Database, type LucideIcon, Server, TriangleAlert, Wifi, Zap } from 'lucide-react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import type { HealthComponent, SystemHealthReport } from '#core/api/admin/system.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { formatUptime } from './uptime.ts';

const COMPONENTS = [
  { key: 'api_gateway', icon: Server },
  { key: 'database', icon: Database },
  { key: 'agent_loop', icon: Zap },
  { key: 'websocket', icon: Wifi },
] as const;

const LOOKS = {
  healthy: { Icon: CircleCheck, panel: 'border-success/20 bg-success-soft/50', text: 'text-success' },
  warning: { Icon: TriangleAlert, panel: 'border-warning/20 bg-warning-soft/50', text: 'text-warning' },
  error: { Icon: CircleX, panel: 'border-destructive/20 bg-destructive-soft/50', text: 'text-destructive' },
};

export const HEALTH_GRID = 'grid gap-3 sm:grid-cols-2 xl:grid-cols-4';

export function HealthReport({ report }: { report: SystemHealthReport }) {
  const { admin } = useI18n();
  return (
    <>
      <div className="flex flex-wrap items-center gap-3 rounded-lg border px-4 py-3 text-xs">
        <OverallStatus status={report.status} />
        <span className="text-muted">
          {admin.uptime}: {formatUptime(report.uptime_seconds)}
        </span>
      </div>
      <div className={HEALTH_GRID}>
        {COMPONENTS.map(({ key, icon }) => {
          const component = report.components[key];
          return (
            component && (
              <HealthComponentCard key={key} name={admin[`health_${key}`]} component={component} icon={icon} />
            )
          );
        })}
      </div>
    </>
  );
}

function OverallStatus({ status }: { status: string }) {
  const { admin } = useI18n();
  if (status === 'healthy') return <AdminBadge variant="success">{admin.health_healthy}</AdminBadge>;
  if (status === 'degraded') return <AdminBadge variant="warning">{admin.health_degraded}</AdminBadge>;
  return <AdminBadge variant="destructive">{admin.health_unhealthy}</AdminBadge>;
}

interface HealthComponentCardProps {
  name: string;
  component: HealthComponent;
  icon: LucideIcon;
}

function HealthComponentCard({ name, component, icon: Icon }: HealthComponentCardProps) {
  const { admin } = useI18n();
  const { latency_ms, slow_agents, connections } = component;
  const status = component.status === 'healthy' || component.status === 'warning' ? component.status : 'error';
  const look = LOOKS[status];
  return (
    <div className={mergeClassNames('rounded-lg border px-4 py-3 text-xs', look.panel)}>
      <div className="flex items-center gap-2 font-medium">
        <Icon className="text-muted size-4 shrink-0" />
        {name}
        <span className={mergeClassNames('ml-auto flex items-center gap-1', look.text)}>
          <look.Icon className="size-3.5" />
          {admin[`health_${status}`]}
        </span>
      </div>
      <div className="text-muted mt-2 tabular-nums">
        {latency_ms !== undefined && <p>{`${admin.metric_latency}: ${latency_ms}ms`}</p>}
        {slow_agents !== undefined && <p>{`${admin.metric_slow_agents}: ${slow_agents}`}</p>}
        {connections !== undefined && <p>{`${admin.metric_connections}: ${connections}`}</p>}
      </div>
    </div>
  );
}
