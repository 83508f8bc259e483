import type { ImageTemplateRender } from '#core/api/admin/imageTemplates.ts';
import type { Text } from '../server/context.ts';
import type { Stamps } from '../server/crud.ts';
import { collection } from '../server/store.ts';

/** A style in which images are generated. */
export interface ImageTemplate extends Stamps {
  templateKey: string;
  name: Text;
  description: Text | null;
  /** With variables in double braces: see `fillPromptTemplate`. */
  promptTemplate: string;
  negativePrompt: string | null;
  previewFileId: string | null;
  previewImageUrl: string | null;
  referenceFileIds: readonly string[];
  referenceImageUrls: readonly string[];
  styleTags: readonly Text[];
  isOfficial: boolean;
  isActive: boolean;
  sortOrder: number;
  providerId: string;
  model: string;
}

export interface ImageTemplateVersion {
  id: string;
  templateId: string;
  versionNumber: number;
  promptTemplate: string;
  createdAt: string;
}

export const imageTemplates = collection<ImageTemplate>('image-templates');

/** `of(templateId)` gives them oldest first. */
export const imageTemplateVersions = collection<ImageTemplateVersion>(
  'image-template-versions',
  ({ templateId }) => templateId,
);

export const imageTemplateRenders = collection<ImageTemplateRender & { templateId: string }>(
  'image-template-renders',
  ({ templateId }) => templateId,
);

export const orderedImageTemplates = (): ImageTemplate[] =>
  imageTemplates.all().toSorted((a, b) => a.sortOrder - b.sortOrder);

export interface PromptVariables {
  gender?: string | undefined;
  description?: string | undefined;
  extraPrompt?: string | undefined;
}

const genderWords = new Map([
  ['female', '女性'],
  ['女性', '女性'],
  ['male', '男性'],
  ['男性', '男性'],
]);

/** A variable of another name stays as it is. */
export function fillPromptTemplate(template: string, { gender = '', description, extraPrompt }: PromptVariables) {
  const clauses = new Map([
    ['genderClause', `一位${genderWords.get(gender) ?? ''}角色`],
    ['descriptionClause', description ? `，${description}` : ''],
    ['extraPromptClause', extraPrompt ? `，${extraPrompt}` : ''],
  ]);
  return template.replace(/\{\{(\w+)\}\}/g, (variable, name: string) => clauses.get(name) ?? variable);
}
