import { formatCount } from '#admin/frame/formats.ts';
import type { ModelCapabilities, ProviderModel } from '#core/api/admin/modelProviders.ts';

export const NOT_FILLED_IN = '待补充';

/** The labels of those capabilities that a model has, in the order of `labels`. */
export const capabilityLabels = (capabilities: ModelCapabilities, labels: Readonly<Record<string, string>>): string[] =>
  Object.entries(labels).flatMap(([name, label]) => (capabilities[name] ? label : []));

export const formatContextWindow = ({ contextWindow }: ProviderModel): string =>
  contextWindow ? formatCount(contextWindow) : '-';

export function formatPricingSummary({ commercials }: ProviderModel): string {
  const { inputPrice, outputPrice, unitPrice, currency = '', unit = '', notes } = commercials.pricing[0] ?? {};
  const tokenPrices = [inputPrice && `in ${inputPrice}`, outputPrice && `out ${outputPrice}`].filter(Boolean);
  if (tokenPrices.length) return tokenPrices.join(' / ');
  if (unitPrice) return `${unitPrice} ${currency}/${unit}`;
  return notes ?? NOT_FILLED_IN;
}

export function formatRateLimitSummary({ commercials }: ProviderModel): string {
  const [limit] = commercials.rateLimits;
  if (!limit) return NOT_FILLED_IN;
  const parts = [
    limit.requestsPerMinute && `${limit.requestsPerMinute} RPM`,
    limit.tokensPerMinute && `${limit.tokensPerMinute} TPM`,
    limit.requestsPerDay && `${limit.requestsPerDay} RPD`,
    limit.imagesPerMinute && `${limit.imagesPerMinute} IPM`,
    limit.audioSecondsPerMinute && `${limit.audioSecondsPerMinute}s/min`,
    limit.concurrentRequests && `并发 ${limit.concurrentRequests}`,
  ];
  return parts.filter(Boolean).join(' / ') || limit.notes || '动态限流';
}
