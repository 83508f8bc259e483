import { useI18n } from '#shell/i18n/useI18n.ts';
import type { ChainEntry } from './chain.ts';
import { ChainList, ChainRow, DisabledRuleBadge, RoutingModeBadge } from './ChainList.tsx';

export function SavedChain({ entries }: { entries: readonly ChainEntry[] }) {
  const texts = useI18n().admin.model_routing_meta;
  return (
    <ChainList emptyText={texts.no_effective_routing}>
      {entries.map(({ modelRef, routingMode, reasoningMode, reasoningEffort, enabled }, index) => (
        <ChainRow key={index} index={index} testId={`admin-routing-row-${index}`}>
          <div className="min-w-0 flex-1">
            <p className="font-mono">{modelRef}</p>
            <p className="text-2xs text-muted">
              {texts.applied_reasoning_label}: {texts[`reasoning_${reasoningMode}`]}
              {reasoningEffort && ` / ${texts[`effort_${reasoningEffort}`]}`}
            </p>
          </div>
          {!enabled && <DisabledRuleBadge />}
          <RoutingModeBadge mode={routingMode} />
        </ChainRow>
      ))}
    </ChainList>
  );
}
