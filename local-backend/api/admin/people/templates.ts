import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { AdminCharacterTemplate, AdminCharacterTemplateRow } from '#core/api/admin/templates.ts';
import { adminTemplateFields, adminTemplateView } from '../../../records/adminTemplateView.ts';
import { storeCharacter } from '../../../records/characterLifecycle.ts';
import { characters } from '../../../records/characters.ts';
import { templates, type Template } from '../../../records/templates.ts';
import { timeText } from '../../../server/context.ts';
import { editedFields } from '../../../server/editedFields.ts';
import { includesSearch, matchesFilter, pick } from '../../../server/lists.ts';
import { numberedPage, pageParams } from '../../../server/paging.ts';
import { refuse } from '../../../server/refusal.ts';
import { staffRoutes } from '../../../server/router.ts';
import { nonEmptyText } from '../../../server/schemas.ts';
import { applyStaffEdits, withoutAbsent } from './characterEdits.ts';

const EXACT_FILTERS = ['visibility', 'category', 'status', 'origin', 'originUserId'] as const;

const TemplateQuery = v.object({
  ...pageParams,
  ...v.entriesFromList(EXACT_FILTERS, v.optional(v.string())),
  search: v.optional(v.string()),
});

const required = { name: nonEmptyText('请填写名称'), settingPrompt: nonEmptyText('请填写角色设定') };
const keptWhenAbsent = v.optional(v.nullable(v.string(), ''));
/** The drawer leaves such a text out once it has been emptied. */
const clearedWhenAbsent = v.nullish(v.string(), '');

const TemplateForm = v.object({
  name: v.optional(required.name),
  settingPrompt: v.optional(required.settingPrompt),
  ...v.entriesFromList(['slug', 'tagline', 'description', 'category', 'avatarUrl', 'coverUrl'], keptWhenAbsent),
  relationshipPrompt: clearedWhenAbsent,
  speechStyleGuide: clearedWhenAbsent,
  forbiddenBehaviors: clearedWhenAbsent,
  appearanceDescription: clearedWhenAbsent,
  firstMessageContent: clearedWhenAbsent,
  voiceId: clearedWhenAbsent,
  tags: v.optional(v.array(v.string())),
  interestTags: v.optional(v.array(v.string())),
  visibility: v.optional(v.picklist(['public', 'unlisted'])),
  status: v.optional(v.picklist(['draft', 'published', 'archived'])),
  visibleInOnboarding: v.optional(v.boolean()),
  sortWeight: v.optional(v.number()),
  isOfficial: v.optional(v.boolean()),
});
const NewTemplateForm = v.object({ ...TemplateForm.entries, ...required });

type TemplateAnswer = { template: AdminCharacterTemplate };

function requireConsent({ characterId }: Template): void {
  const { ownerId, isPublic } = characters.need(characterId);
  if (ownerId && !isPublic) refuse(409, 'CHARACTER_PRIVATE', '创建者已将这个角色设为私密，不能发布');
}

/** Writes each field where it is kept: in the template, or in its character. */
function saveTemplate(template: Template, form: Partial<v.InferOutput<typeof TemplateForm>>): TemplateAnswer {
  const shown = adminTemplateFields(template);
  const { visibility = shown.visibility, visibleInOnboarding = shown.visibleInOnboarding, ...others } = form;
  const { slug, category, interestTags, status, sortWeight, isOfficial, description, ...characterEdits } = editedFields(
    others,
    { ...shown, isOfficial: template.isOfficial },
  );
  if (status === 'published') requireConsent(template);
  applyStaffEdits(template.characterId, { ...characterEdits, publicIntro: description });
  const saved = templates.patch(template.id, {
    ...withoutAbsent({ slug, category, interestTags, status, sortWeight, isOfficial }),
    visibility: visibleInOnboarding ? `${visibility},onboarding` : visibility,
    updatedAt: timeText(),
  });
  return { template: adminTemplateView(saved) };
}

const ROW_FIELDS = [
  'id',
  'name',
  'avatarUrl',
  'category',
  'status',
  'visibleInOnboarding',
  'sortWeight',
  'origin',
  'parentTemplateId',
  'claimCount',
  'agentCount',
  'updatedAt',
] as const;

export const templateAdminRoutes = staffRoutes({
  'GET /admin/templates': ({ readQuery }): { data: AdminCharacterTemplateRow[]; total: number } => {
    const query = readQuery(TemplateQuery);
    const found = templates
      .all()
      .map(adminTemplateFields)
      .filter((row) => EXACT_FILTERS.every((name) => matchesFilter(query[name], row[name])))
      .filter(({ name }) => includesSearch(query.search, name))
      .toSorted((a, b) => b.sortWeight - a.sortWeight || b.createdAt.localeCompare(a.createdAt));
    const { data } = numberedPage(found, query);
    return { data: data.map(({ id }) => pick(adminTemplateView(templates.need(id)), ROW_FIELDS)), total: found.length };
  },

  'GET /admin/templates/:id': ({ params }): TemplateAnswer => ({
    template: adminTemplateView(templates.need(params.id)),
  }),

  'POST /admin/templates': ({ readBody }) => {
    const form = readBody(NewTemplateForm);
    const blank = templates.put({
      id: randomUUID(),
      characterId: storeCharacter({ name: form.name }).id,
      isOfficial: false,
      visibility: 'unlisted',
      status: 'draft',
      category: '',
      claimCount: 0,
    });
    return saveTemplate(blank, form);
  },

  'PATCH /admin/templates/:id': ({ params, readBody }) =>
    saveTemplate(templates.need(params.id), readBody(TemplateForm)),

  'POST /admin/templates/:id/publish': ({ params }) =>
    saveTemplate(templates.need(params.id), { status: 'published', visibility: 'public' }),

  'POST /admin/templates/:id/unpublish': ({ params }) =>
    saveTemplate(templates.need(params.id), { status: 'draft', visibility: 'unlisted' }),

  'DELETE /admin/templates/:id': ({ params }) => saveTemplate(templates.need(params.id), { status: 'archived' }),
});
