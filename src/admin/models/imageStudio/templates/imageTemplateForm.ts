import { splitItems } from '#admin/frame/splitItems.ts';
import { type ImageTemplate, type ImageTemplateInput, readImageTemplate } from '#core/api/admin/imageTemplates.ts';
import type { UploadedFile } from '#core/http/files.ts';
import { isEqual } from '#shell/forms/mergeEdits.ts';
import { type References, withReferences } from '../references.ts';

export interface ImageTemplateForm extends References {
  templateKey: string;
  name: string;
  description: string;
  promptTemplate: string;
  negativePrompt: string;
  previewFileId: string;
  previewImageUrl: string;
  /** Joined by commas. */
  styleTags: string;
  isOfficial: boolean;
  isActive: boolean;
  sortOrder: number;
}

export const toImageTemplateForm = (template: ImageTemplate): ImageTemplateForm => ({
  templateKey: template.templateKey,
  name: template.name,
  description: template.description ?? '',
  promptTemplate: template.promptTemplate,
  negativePrompt: template.negativePrompt ?? '',
  previewFileId: template.previewFileId ?? '',
  previewImageUrl: template.previewImageUrl ?? '',
  referenceFileIds: template.referenceFileIds,
  referenceImageUrls: template.referenceImageUrls,
  styleTags: template.styleTags.join(', '),
  isOfficial: template.isOfficial,
  isActive: template.isActive,
  sortOrder: template.sortOrder,
});

const BLANK_TEMPLATE = readImageTemplate({ isOfficial: true, isActive: true });

/** A new template starts from the prompts and images of another one. */
export const newImageTemplateForm = (base = BLANK_TEMPLATE): ImageTemplateForm => ({
  ...toImageTemplateForm(base),
  templateKey: '',
  name: '',
  description: '',
  previewFileId: '',
});

export const isSameImageTemplateForm = (one: ImageTemplateForm, other: ImageTemplateForm): boolean =>
  isEqual(one, other);

export const toImageTemplateInput = (form: ImageTemplateForm): ImageTemplateInput => ({
  ...form,
  templateKey: form.templateKey.trim(),
  name: form.name.trim(),
  description: form.description.trim() || null,
  promptTemplate: form.promptTemplate.trim(),
  negativePrompt: form.negativePrompt.trim() || null,
  previewFileId: form.previewFileId || null,
  previewImageUrl: form.previewImageUrl || null,
  styleTags: splitItems(form.styleTags),
  providerId: 'minimax',
  model: 'image-01',
});

/** The first image becomes the preview where there is none; the others become references. */
export function withUploadedImages(form: ImageTemplateForm, images: UploadedFile[]): Partial<ImageTemplateForm> {
  const [first, ...others] = images;
  if (form.previewImageUrl || !first) return withReferences(form, images);
  return { previewFileId: first.id, previewImageUrl: first.url, ...withReferences(form, others) };
}

export const previewCachePrefix = ({ templateKey }: ImageTemplateForm) =>
  `image-template-preview:${templateKey || 'draft'}`;
