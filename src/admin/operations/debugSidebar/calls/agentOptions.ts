import { AGENT_CATEGORY_LABELS, type AgentDescriptor, getAgentDescriptor } from '#admin/frame/traces/agentRegistry.ts';
import type { AgentTraceCount } from '#core/api/admin/traceSummary.ts';

const PINNED_DEBUG_AGENTS = ['proactive_message', 'network_search'];

export interface AgentOverviewOption {
  agentName: string;
  descriptor: AgentDescriptor;
  counts: AgentTraceCount | undefined;
}

const categoryOf = ({ descriptor }: AgentOverviewOption) => AGENT_CATEGORY_LABELS[descriptor.category];

const busiestFirst = (a: AgentOverviewOption, b: AgentOverviewOption) =>
  (b.counts?.recentCount ?? 0) - (a.counts?.recentCount ?? 0) ||
  (b.counts?.totalCount ?? 0) - (a.counts?.totalCount ?? 0) ||
  categoryOf(a).localeCompare(categoryOf(b), 'zh-CN') ||
  a.agentName.localeCompare(b.agentName, 'en');

export function buildAgentOverviewOptions(agents: readonly AgentTraceCount[] = []): AgentOverviewOption[] {
  const names = new Set([...PINNED_DEBUG_AGENTS, ...agents.map(({ agentName }) => agentName)]);
  return [...names]
    .map((agentName) => ({
      agentName,
      descriptor: getAgentDescriptor(agentName),
      counts: agents.find((agent) => agent.agentName === agentName),
    }))
    .toSorted(busiestFirst);
}
