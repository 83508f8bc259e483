import { ChevronDown, CircleHelp } from 'lucide-react';
import { useState } from 'react';
import { AGENT_CATEGORY_LABELS, getAgentDescriptor } from '#admin/frame/traces/agentRegistry.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { AgentOverviewOption } from './agentOptions.ts';

interface AgentOverviewProps {
  options: readonly AgentOverviewOption[];
  /** The chosen agent, or "all". */
  agentName: string;
  onChoose: (agentName: string) => void;
}

export function AgentOverview({ options, agentName, onChoose }: AgentOverviewProps) {
  const [isHelpOpen, setIsHelpOpen] = useState(false);
  const card = (name: string, label: string, title?: string) => (
    <button
      key={name}
      type="button"
      title={title}
      aria-pressed={name === agentName}
      data-testid={`debug-agent-filter-${name}`}
      onClick={() => {
        onChoose(name);
        setIsHelpOpen(false);
      }}
      className="hover:bg-raised/60 aria-pressed:border-accent/40 aria-pressed:bg-accent-soft aria-pressed:text-accent shrink-0 rounded-md border px-2.5 py-1.5 text-left whitespace-nowrap -outline-offset-2"
    >
      <span className="block font-medium">{label}</span>
      <span className="text-2xs text-muted block font-mono">{name}</span>
    </button>
  );
  return (
    <>
      <h2 className="text-2xs text-muted mt-1 font-medium">Agent 概览</h2>
      <div className="flex gap-1.5 overflow-x-auto pb-1">
        {card('all', '全部 Agent')}
        {options.map(({ agentName: name, descriptor: { label, description } }) =>
          card(name, label, `${label} · ${description}`),
        )}
      </div>
      {agentName !== 'all' && (
        <AgentHelp agentName={agentName} isOpen={isHelpOpen} onToggle={() => setIsHelpOpen(!isHelpOpen)} />
      )}
    </>
  );
}

function AgentHelp({ agentName, isOpen, onToggle }: { agentName: string; isOpen: boolean; onToggle: () => void }) {
  const { label, badgeClassName, category, triggerHint, description } = getAgentDescriptor(agentName);
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        data-testid="debug-agent-help-toggle"
        onClick={onToggle}
        className="text-muted hover:text-foreground flex min-h-6 items-center gap-1.5 text-left"
      >
        <CircleHelp className="size-3.5 shrink-0" />
        {label} 什么时候会触发？
        <ChevronDown className={mergeClassNames('ml-auto size-3.5 transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div data-testid="debug-agent-help-card" className="space-y-1.5 rounded-md border p-2.5">
          <p className="text-2xs text-muted flex flex-wrap items-center gap-1.5">
            <span className={badgeClassName}>{label}</span>[{AGENT_CATEGORY_LABELS[category]}]
            <span className="font-mono">{agentName}</span>
          </p>
          <p>{triggerHint}</p>
          <p className="text-muted">{description}</p>
        </div>
      )}
    </>
  );
}
