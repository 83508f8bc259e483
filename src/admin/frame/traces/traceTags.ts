import type { LlmTraceDetail, LlmTraceRecord } from '#core/api/admin/traces.ts';

export interface TraceTag {
  label: string;
  className: string;
}

type TaggedTrace = Pick<LlmTraceRecord, 'agentName' | 'triggerType' | 'hasProactiveContext'>;

const tag = (label: string): TraceTag => ({ label, className: 'tag tag-pink tag-soft tag-sm' });

const PROACTIVE = tag('主动消息');

const TIER_TAGS = new Map([
  ['p1_followup', tag('P1 跟进')],
  ['p2_unfinished_thread', tag('P2 未完话题')],
  ['p3_status_share', tag('P3 状态分享')],
  ['p4_idle_nudge', tag('P4 轻碰')],
]);

export function getProactiveTags({ agentName, triggerType, hasProactiveContext }: TaggedTrace): TraceTag[] {
  if (triggerType === 'proactive_task' || agentName === 'proactive') return [PROACTIVE, tag('任务思考')];
  const isProactive = triggerType === 'proactive_message' || agentName === 'proactive_message' || hasProactiveContext;
  return isProactive ? [PROACTIVE] : [];
}

export function buildTraceTags(detail: { trace: TaggedTrace } & Pick<LlmTraceDetail, 'proactiveContext'>): TraceTag[] {
  const { trace, proactiveContext } = detail;
  if (!proactiveContext) return getProactiveTags(trace);
  const tags = getProactiveTags({ ...trace, hasProactiveContext: true });
  const tier = TIER_TAGS.get(proactiveContext.triggerTier ?? '');
  return tier ? [...tags, tier] : tags;
}
