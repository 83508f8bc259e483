import { filledText, text } from '#core/lib/read.ts';
import { amount, flag, listOf, shape } from '#core/lib/shape.ts';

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
  size: amount,
  category: text,
  previewUrl: filledText,
  lastModified: filledText,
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
  scannedObjects: amount,
  scannedDbRows: amount,
  matched: amount,
  warning: filledText,
});
export type ReconcileScanResult = ReturnType<typeof readReconcileScan>;
export type Mismatches = Pick<ReconcileScanResult, keyof typeof mismatches>;

export const readReconcileCapabilities = shape({ appEnv: text, writeEnabled: flag, requiresRole: text });
export type ReconcileCapabilities = ReturnType<typeof readReconcileCapabilities>;

export const readReconcilePlan = shape({
  profile: text,
  prefix: text,
  actions: listOf(shape({ action: text, label: text, targetCount: amount, allowed: flag, reason: filledText })),
  samples: shape(mismatches),
  capabilities: readReconcileCapabilities,
});
export type ReconcilePlan = ReturnType<typeof readReconcilePlan>;

export const readReconcileApplyResult = shape({
  applied: listOf(shape({ action: text, attempted: amount, succeeded: amount })),
});
export type ReconcileApplyResult = ReturnType<typeof readReconcileApplyResult>;
