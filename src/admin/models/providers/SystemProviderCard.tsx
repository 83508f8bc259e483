import { ChevronRight, Server } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import type { ProviderOverviewGroup } from '#core/api/admin/modelProviders.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';

/** A provider that unfolds to its instances, which are the children. */
export function SystemProviderCard({ group, children }: { group: ProviderOverviewGroup; children: ReactNode }) {
  const { provider, instances } = group;
  const [isExpanded, setIsExpanded] = useState(false);
  const modelCount = instances.flatMap(({ models }) => models).length;
  const isAvailable = instances.some(({ enabled }) => enabled);
  return (
    <section className="overflow-hidden rounded-lg border text-xs wrap-anywhere">
      <button
        type="button"
        aria-expanded={isExpanded}
        data-testid={`system-provider-${provider.id}`}
        onClick={() => setIsExpanded(!isExpanded)}
        className="hover:bg-raised/60 flex w-full items-center gap-3 px-4 py-3 text-left -outline-offset-2"
      >
        <ChevronRight className={mergeClassNames('text-muted size-4 shrink-0', isExpanded && 'rotate-90')} />
        <Server className="text-muted size-4 shrink-0" />
        <span className="min-w-0 flex-1">
          <span className="block text-sm font-medium">{provider.name}</span>
          <span className="text-muted">
            {instances.length} 个实例 · {modelCount} 个模型 · {provider.apiFormat}
          </span>
        </span>
        <AdminBadge variant={isAvailable ? 'success' : 'default'} className="shrink-0">
          {isAvailable ? '可用' : '未启用'}
        </AdminBadge>
      </button>
      {isExpanded && (
        <div className="divide-y border-t">
          {instances.length ? children : <p className="text-muted p-4 text-center">暂无系统实例</p>}
        </div>
      )}
    </section>
  );
}
