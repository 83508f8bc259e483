import { AGENT_ROWS, type AgentCategory, type AgentRow } from './agentRows.ts';

export interface AgentDescriptor extends AgentRow {
  badgeClassName: string;
}

export const AGENT_CATEGORY_LABELS: Record<AgentCategory, string> = {
  core: '主对话',
  perception: '感知理解',
  autonomous: '自主推进',
  misc: '其它',
};

const describe = (row: AgentRow): AgentDescriptor => ({
  ...row,
  badgeClassName: `tag tag-${row.tone} tag-soft tag-sm`,
});

const AGENT_REGISTRY = new Map(Object.entries(AGENT_ROWS).map(([name, row]) => [name, describe(row)]));

const UNKNOWN_AGENT = describe({
  label: '未知 Agent',
  category: 'misc',
  tone: 'neutral',
  description: '未注册的 agentName，请补一份 meta',
  triggerHint: '当 trace 里出现了前端尚未登记的 agentName 时显示。',
});

export const getAgentDescriptor = (agentName: string): AgentDescriptor =>
  AGENT_REGISTRY.get(agentName) ?? UNKNOWN_AGENT;
