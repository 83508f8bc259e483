import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, shape } from '#core/lib/shape.ts';

export interface OssLocation {
  profile: string;
  prefix: string;
}

export interface ReconcileScope extends OssLocation {
  maxObjects: number;
}

export const readOssEntry = shape({
  name: text,
  isPrefix: flag,
  size: numberOrZero,
  category: text,
  previewUrl: nonEmptyText,
  lastModified: nonEmptyText,
});
export type OssEntry = ReturnType<typeof readOssEntry>;

const mismatches = {
  ossOnly: listOf(readOssEntry),
  dbOnly: listOf(shape({ id: text, originalName: text, path: text, status: text, mimeType: text, url: text })),
};

export const readReconcileScan = shape({
  ...mismatches,
  profile: text,
  prefix: text,
  scannedObjects: numberOrZero,
  scannedDbRows: numberOrZero,
  matched: numberOrZero,
  warning: nonEmptyText,
});
export type ReconcileScanResult = ReturnType<typeof readReconcileScan>;
export type Mismatches = Pick<ReconcileScanResult, keyof typeof mismatches>;

export const readReconcileCapabilities = shape({ appEnv: text, writeEnabled: flag, requiresRole: text });
export type ReconcileCapabilities = ReturnType<typeof readReconcileCapabilities>;

export const readReconcilePlan = shape({
  profile: text,
  prefix: text,
  actions: listOf(shape({ action: text, label: text, targetCount: numberOrZero, allowed: flag, reason: nonEmptyText })),
  samples: shape(mismatches),
  capabilities: readReconcileCapabilities,
});
export type ReconcilePlan = ReturnType<typeof readReconcilePlan>;

export const readReconcileApplyResult = shape({
  applied: listOf(shape({ action: text, attempted: numberOrZero, succeeded: numberOrZero })),
});
export type ReconcileApplyResult = ReturnType<typeof readReconcileApplyResult>;
