import type { ContentRiskScanJob, ContentRiskScanPreset, ContentRiskScanRequest } from '#core/api/admin/contentRisk.ts';
import { clamp } from '#core/lib/clamp.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { SCANNABLE_SOURCES } from './riskLabels.ts';

const HOUR_MS = 60 * 60_000;
const ALL_SOURCES = SCANNABLE_SOURCES.map(({ value }) => value);

/** The service has presets of its own; these serve while it has named none. */
export const BUILTIN_RISK_SCAN_PRESETS: readonly [ContentRiskScanPreset, ...ContentRiskScanPreset[]] = [
  {
    key: 'recent_24h_core',
    label: '最近 24 小时重点内容',
    mode: 'time_window',
    sourceTypes: ['message', 'feed_post', 'feed_comment', 'image_generation', 'llm_trace'],
    sampleRatio: null,
    limitPerSource: 2000,
    concurrency: 2,
    hours: 24,
  },
  {
    key: 'recent_7d_all',
    label: '最近 7 天全量文本',
    mode: 'time_window',
    sourceTypes: ALL_SOURCES,
    sampleRatio: null,
    limitPerSource: 5000,
    concurrency: 3,
    hours: 168,
  },
  {
    key: 'sample_10_all',
    label: '全站 10% 抽样',
    mode: 'sample_ratio',
    sourceTypes: ALL_SOURCES,
    sampleRatio: 0.1,
    limitPerSource: 5000,
    concurrency: 2,
    hours: null,
  },
];

export interface ContentRiskScanDraft {
  preset: string;
  mode: string;
  sourceTypes: string[];
  /** As a date-time input holds them, or empty. */
  startAt: string;
  endAt: string;
  sampleRatioPercent: number;
  limitPerSource: number;
  concurrency: number;
}

/** 2026-03-07T09:05, on the device's clock. */
function toLocalDateTimeInputValue(time: Date): string {
  const wallClock = new Date(time.getTime() - time.getTimezoneOffset() * 60_000);
  return wallClock.toISOString().slice(0, 16);
}

export const scanDraftFromPreset = (preset: ContentRiskScanPreset): ContentRiskScanDraft => ({
  preset: preset.key,
  mode: preset.mode,
  sourceTypes: preset.sourceTypes,
  startAt: preset.hours ? toLocalDateTimeInputValue(new Date(serviceNow() - preset.hours * HOUR_MS)) : '',
  endAt: '',
  sampleRatioPercent: Math.round(100 * (preset.sampleRatio ?? 0.1)),
  limitPerSource: preset.limitPerSource,
  concurrency: preset.concurrency,
});

export function scanRequestOf({
  startAt,
  endAt,
  sampleRatioPercent,
  ...draft
}: ContentRiskScanDraft): ContentRiskScanRequest {
  const instantOf = (local: string) => (draft.mode === 'time_window' && local ? new Date(local).toJSON() : null);
  return {
    ...draft,
    startAt: instantOf(startAt),
    endAt: instantOf(endAt),
    sampleRatio: draft.mode === 'sample_ratio' ? clamp(sampleRatioPercent / 100, 0.01, 1) : null,
  };
}

export function scanProgressPercent(
  job: Pick<ContentRiskScanJob, 'status' | 'scannedTargets' | 'totalTargets'>,
): number {
  if (job.totalTargets > 0) return Math.min(100, Math.round((100 * job.scannedTargets) / job.totalTargets));
  return job.status === 'completed' ? 100 : 0;
}
