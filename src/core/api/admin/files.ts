import { nonEmptyText, text } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

const readFileItem = shape({
  id: text,
  groupKey: text,
  originalName: text,
  url: text,
  category: text,
  mimeType: text,
  size: numberOrZero,
  status: text,
  disabledReason: nonEmptyText,
  assetVariant: nonEmptyText,
});
export type FileItem = ReturnType<typeof readFileItem>;

export const readFileBundle = shape({
  groupKey: text,
  title: text,
  kind: text,
  status: text,
  itemCount: numberOrZero,
  totalBytes: numberOrZero,
  disabledCount: numberOrZero,
  ownerEmail: text,
  ownerId: text,
  updatedAt: text,
  previewItem: recordOrNull(shape({ category: text, url: text })),
  items: listOf(readFileItem),
});
export type FileBundle = ReturnType<typeof readFileBundle>;

export const readFileBundleSummary = shape({
  totalBundles: numberOrZero,
  totalFiles: numberOrZero,
  totalBytes: numberOrZero,
  byStatus: shape({ active: numberOrZero, partial: numberOrZero, disabled: numberOrZero }),
});
export type FileBundleSummary = ReturnType<typeof readFileBundleSummary>;

export const readLocalFileScan = shape({
  dryRun: flag,
  scanned: numberOrZero,
  existing: numberOrZero,
  missing: listOf(shape({ id: text, originalName: text, path: text })),
  deleted: numberOrZero,
});
export type LocalFileScanResult = ReturnType<typeof readLocalFileScan>;
