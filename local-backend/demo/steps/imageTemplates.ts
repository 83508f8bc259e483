/*
 * Splits each sample image template in two: the template itself, and its versions, which go to a
 * collection of their own and point back through templateId.
 */
import * as v from 'valibot';
import { imageTemplates, imageTemplateVersions } from '../../records/imageTemplates.ts';
import { demoList, demoText, demoTime } from '../read.ts';

const Version = v.object({
  id: v.string(),
  versionNumber: v.number(),
  createdAt: demoTime,
  promptTemplate: v.string(),
});

const Template = v.object({
  id: v.string(),
  templateKey: v.string(),
  name: demoText,
  description: demoText,
  promptTemplate: v.string(),
  negativePrompt: v.string(),
  previewFileId: v.string(),
  previewImageUrl: v.string(),
  referenceFileIds: v.array(v.string()),
  referenceImageUrls: v.array(v.string()),
  styleTags: v.array(demoText),
  isOfficial: v.boolean(),
  isActive: v.boolean(),
  sortOrder: v.number(),
  providerId: v.string(),
  model: v.string(),
  updatedAt: demoTime,
  versions: v.optional(v.array(Version)),
});

export function loadImageTemplates(): void {
  for (const { versions, ...template } of demoList('life', 'imageTemplates', Template)) {
    const { id, promptTemplate, updatedAt } = template;
    // A sample that lists no versions gets one made from itself: template `a` yields version
    // `a-1`, number 1, dated with the template's updatedAt.
    const onlyVersion = { id: `${id}-1`, versionNumber: 1, createdAt: updatedAt, promptTemplate };
    const history = versions?.toSorted((a, b) => a.versionNumber - b.versionNumber) ?? [onlyVersion];
    // The lowest version number dates the template: of versions 3, 1 and 2 it is 1. An empty list
    // doesn't get the made-up version, so updatedAt steps in.
    imageTemplates.put({ ...template, createdAt: history[0]?.createdAt ?? updatedAt });
    for (const version of history) imageTemplateVersions.put({ ...version, templateId: id });
  }
}
