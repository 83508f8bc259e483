import { text, textOrNull, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, listOf, recordOrNull, shape } from '#core/lib/shape.ts';

export const readImageTemplate = shape({
  id: text,
  templateKey: text,
  name: text,
  description: textOrNull,
  promptTemplate: text,
  negativePrompt: textOrNull,
  previewFileId: textOrNull,
  previewImageUrl: textOrNull,
  /** Position by position with `referenceImageUrls`. */
  referenceFileIds: texts,
  referenceImageUrls: texts,
  styleTags: texts,
  isOfficial: flag,
  isActive: flag,
  sortOrder: numberOrZero,
  providerId: text,
  model: text,
  updatedAt: text,
});
export type ImageTemplate = ReturnType<typeof readImageTemplate>;
export type ImageTemplateInput = Omit<ImageTemplate, 'id' | 'updatedAt'>;

const readVersion = shape({ id: text, versionNumber: numberOrZero, createdAt: text, promptTemplate: text });
export type ImageTemplateVersion = ReturnType<typeof readVersion>;

const readRender = shape({
  id: text,
  templateVersionId: text,
  templateVersionNumber: numberOrZero,
  imageUrl: text,
  scenarioKey: text,
  scenarioLabel: textOrNull,
  aspectRatio: textOrNull,
  createdAt: text,
});
/** A test image, archived under the version from which it was made. */
export type ImageTemplateRender = ReturnType<typeof readRender>;

export const readImageTemplateDetail = shape({
  currentVersion: recordOrNull(readVersion),
  versions: listOf(readVersion),
  renders: listOf(readRender),
});
export type ImageTemplateDetail = ReturnType<typeof readImageTemplateDetail>;

export interface ImageTemplatePreviewForm {
  gender: string;
  description: string;
  extraPrompt: string;
  aspectRatio: string;
  n: number;
  scenarioKey: string;
  scenarioLabel: string;
}
