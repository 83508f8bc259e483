import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';

/** Sums may come as numbers or as texts. */
const figure = (value: unknown) => numberOrZero(typeof value === 'string' ? Number(value) : value);
const limit = (value: unknown) => (value === null || value === undefined ? null : figure(value));

export const readAgentQuotaPolicy = shape({
  id: text,
  agentKey: text,
  scope: text,
  scopeId: nonEmptyText,
  period: text,
  tokenLimit: limit,
  costLimitCny: limit,
  callLimit: limit,
  enabled: flag,
});
export type AgentQuotaPolicy = ReturnType<typeof readAgentQuotaPolicy>;

export const readAgentQuotaUsage = shape({
  agentKey: text,
  scope: text,
  tokensUsed: figure,
  callsCount: figure,
  costCny: figure,
});
export type AgentQuotaUsage = ReturnType<typeof readAgentQuotaUsage>;
