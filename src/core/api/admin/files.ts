import { filledText, text } from '#core/lib/read.ts';
import { amount, flag, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

const readFileItem = shape({
  id: text,
  groupKey: text,
  originalName: text,
  url: text,
  category: text,
  mimeType: text,
  size: amount,
  status: text,
  disabledReason: filledText,
  assetVariant: filledText,
});
export type FileItem = ReturnType<typeof readFileItem>;

export const readFileBundle = shape({
  groupKey: text,
  title: text,
  kind: text,
  status: text,
  itemCount: amount,
  totalBytes: amount,
  disabledCount: amount,
  ownerEmail: text,
  ownerId: text,
  updatedAt: text,
  previewItem: recordOrNull(shape({ category: text, url: text })),
  items: listOf(readFileItem),
});
export type FileBundle = ReturnType<typeof readFileBundle>;

export const readFileBundleSummary = shape({
  totalBundles: amount,
  totalFiles: amount,
  totalBytes: amount,
  byStatus: shape({ active: amount, partial: amount, disabled: amount }),
});
export type FileBundleSummary = ReturnType<typeof readFileBundleSummary>;

export const readLocalFileScan = shape({
  dryRun: flag,
  scanned: amount,
  existing: amount,
  missing: listOf(shape({ id: text, originalName: text, path: text })),
  deleted: amount,
});
export type LocalFileScanResult = ReturnType<typeof readLocalFileScan>;
