import { splitItems } from '#admin/frame/splitItems.ts';
import type { FeatureFlag, FlagRulePayload, RolloutMode } from '#core/api/admin/featureFlags.ts';
import { clamp } from '#core/lib/clamp.ts';
import type { FlagRow } from './flagRows.ts';

export interface FlagRuleForm {
  mode: RolloutMode;
  whitelistText: string;
  blacklistText: string;
  percentage: string;
}

export const buildRuleForm = ({ rolloutMode, metadata }: FeatureFlag): FlagRuleForm => ({
  mode: rolloutMode,
  whitelistText: metadata.whitelist.join('\n'),
  blacklistText: metadata.blacklist.join('\n'),
  percentage: String(metadata.percentage ?? 10),
});

const parseUserIdList = (text: string): string[] => [...new Set(splitItems(text))];

export const parseRuleForm = ({ mode, whitelistText, blacklistText, percentage }: FlagRuleForm) => ({
  mode,
  whitelist: parseUserIdList(whitelistText),
  blacklist: parseUserIdList(blacklistText),
  percentage: clamp(Number(percentage) || 0, 0, 100),
});

export const hasUnsavedRuleChanges = (flag: FeatureFlag, form: FlagRuleForm): boolean =>
  JSON.stringify(parseRuleForm(form)) !== JSON.stringify(parseRuleForm(buildRuleForm(flag)));

const LIVE_STATUSES = { whitelist: 'canary', blacklist: 'canary', percentage: 'ramping', all: 'launched' } as const;

/** A save never starts a rollout; of one that is running it changes the audience at once. */
export function buildFlagRulePayload(row: FlagRow, form: FlagRuleForm): FlagRulePayload {
  const { mode, whitelist, blacklist, percentage } = parseRuleForm(form);
  if (mode === 'off') return { value: false, status: 'disabled', metadata: { mode } };
  const audiences = {
    whitelist: { whitelist },
    blacklist: { blacklist },
    percentage: { percentage },
    all: { percentage: 100 },
  };
  const isLive = row.rolloutState !== 'off';
  return { value: isLive, status: isLive ? LIVE_STATUSES[mode] : 'draft', metadata: { mode, ...audiences[mode] } };
}

export function saveReasonOf(mode: RolloutMode): string {
  if (mode === 'off') return '后台保存关闭策略';
  return mode === 'all' ? '后台保存全量策略' : '后台保存灰度策略';
}

export function canStartRollout({ isMissingConfig, rolloutMode, metadata }: FlagRow): boolean {
  if (isMissingConfig || rolloutMode === 'off') return false;
  if (rolloutMode === 'whitelist') return metadata.whitelist.length > 0;
  return rolloutMode !== 'percentage' || (metadata.percentage ?? 0) > 0;
}
