import { nonEmptyText, numberOrNull, text, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

export const readContentRiskEvent = shape({
  id: text,
  sourceType: text,
  sourceField: text,
  actorType: text,
  actorId: nonEmptyText,
  actorName: nonEmptyText,
  direction: text,
  maxSeverity: text,
  categories: texts,
  matchedTerms: texts,
  contentPreview: text,
  status: text,
  actionStatus: text,
  adminNote: nonEmptyText,
  createdAt: text,
});
export type ContentRiskEvent = ReturnType<typeof readContentRiskEvent>;

export const readContentRiskEventPage = shape({
  data: listOf(readContentRiskEvent),
  pagination: shape({ page: numberOrZero, pageSize: numberOrZero, total: numberOrZero }),
});
export type ContentRiskEventPage = ReturnType<typeof readContentRiskEventPage>;

export const readContentRiskWord = shape({
  id: text,
  term: text,
  category: text,
  severity: text,
  enabled: flag,
  notes: nonEmptyText,
});
export type ContentRiskWord = ReturnType<typeof readContentRiskWord>;

export const readContentRiskScanPreset = shape({
  key: text,
  label: text,
  mode: text,
  sourceTypes: texts,
  sampleRatio: numberOrNull,
  limitPerSource: numberOrZero,
  concurrency: numberOrZero,
  hours: numberOrNull,
});
export type ContentRiskScanPreset = ReturnType<typeof readContentRiskScanPreset>;

export const readContentRiskScanJob = shape({
  id: text,
  preset: text,
  status: text,
  totalTargets: numberOrZero,
  scannedTargets: numberOrZero,
  eventsCreated: numberOrZero,
  errorCount: numberOrZero,
  lastError: nonEmptyText,
});
export type ContentRiskScanJob = ReturnType<typeof readContentRiskScanJob>;

export interface ContentRiskScanRequest extends Omit<ContentRiskScanPreset, 'key' | 'label' | 'hours'> {
  preset: string;
  startAt: string | null;
  endAt: string | null;
}

export type ContentRiskAction =
  | 'apply_notice'
  | 'hide_message'
  | 'mark_resolved'
  | 'ignore'
  | 'suspend_user'
  | 'suspend_conversation'
  | 'suspend_character'
  | 'disable_file';
