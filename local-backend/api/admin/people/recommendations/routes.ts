import type {
  AdminClassificationItem,
  AdminClassificationList,
  AdminUserPreferenceList,
  RecommendationPreview,
} from '#core/api/admin/classifications.ts';
import { characters } from '../../../../records/characters.ts';
import { classifications, TAG_RULES_VERSION } from '../../../../records/classifications.ts';
import { jobQueue } from '../../../../records/jobs.ts';
import { preferencesOf } from '../../../../records/preferences.ts';
import { type Template, templates } from '../../../../records/templates.ts';
import { say } from '../../../../server/context.ts';
import { staffRoutes } from '../../../../server/router.ts';
import { users } from '../../../../server/users.ts';
import { recommendTo } from './ranking.ts';
import { tagCharacter } from './tagRules.ts';

const classificationQueue = jobQueue('classification');

function statusOf({ id }: Template): 'classified' | 'stale' | 'pending' {
  const classification = classifications.get(id);
  if (!classification) return 'pending';
  return classification.rulesVersion < TAG_RULES_VERSION ? 'stale' : 'classified';
}

const templatesThatAre = (status: ReturnType<typeof statusOf>): Template[] =>
  templates.all().filter((template) => statusOf(template) === status);

function itemOf(template: Template): AdminClassificationItem {
  const { contentDirections = [], personalityTypes = [], roleTags = [] } = classifications.get(template.id) ?? {};
  const name = say(characters.need(template.characterId).name);
  return { id: template.id, name, status: statusOf(template), contentDirections, personalityTypes, roleTags };
}

function classify(chosen: readonly Template[]): { queued: number } {
  for (const { id, characterId } of chosen) {
    classificationQueue.add(() =>
      classifications.put({ id, ...tagCharacter(characters.need(characterId)), rulesVersion: TAG_RULES_VERSION }),
    );
  }
  return { queued: chosen.length };
}

export const classificationRoutes = staffRoutes({
  'GET /v1/admin/classifications': (): AdminClassificationList => {
    const items = templates.all().map(itemOf);
    const count = (status: string) => items.filter((item) => item.status === status).length;
    return {
      items,
      total: items.length,
      classified: count('classified'),
      pending: count('pending'),
      stale: count('stale'),
    };
  },
  'POST /v1/admin/classifications/classify-pending': () => classify(templatesThatAre('pending')),
  'POST /v1/admin/classifications/classify-stale': () => classify(templatesThatAre('stale')),
  'POST /v1/admin/classifications/:id/classify': ({ params }) => classify([templates.need(params.id)]),

  'GET /v1/admin/user-preferences': (): AdminUserPreferenceList => {
    const items = users.all().map((user) => ({
      id: user.id,
      nickname: say(user.nickname),
      phone: user.phone ?? null,
      ...preferencesOf(user),
    }));
    return { items, total: items.length, withPreferences: items.filter((item) => item.hasPreferences).length };
  },
  'GET /v1/admin/recommendation-preview/:id': ({ params }): RecommendationPreview => recommendTo(users.need(params.id)),
});
