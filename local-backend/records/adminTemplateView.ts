import type { AdminCharacterTemplate } from '#core/api/admin/templates.ts';
import { say } from '../server/context.ts';
import { characters } from './characters.ts';
import { isShownIn, statusOfTemplate, type Template } from './templates.ts';

/** All but `agentCount`, which takes a walk through every character: a list counts only for the rows that it sends. */
export function adminTemplateFields(template: Template): Omit<AdminCharacterTemplate, 'agentCount'> {
  const character = characters.need(template.characterId);
  const createdAt = template.createdAt ?? character.createdAt;
  const changeTimes = [template.updatedAt ?? createdAt, character.updatedAt ?? createdAt];
  return {
    id: template.id,
    name: say(character.name),
    slug: template.slug || null,
    tagline: say(character.tagline),
    description: say(character.publicIntro),
    avatarUrl: character.avatarUrl,
    coverUrl: character.coverUrl,
    tags: character.tags.map(say),
    interestTags: template.interestTags ?? [],
    category: say(template.category),
    settingPrompt: say(character.settingPrompt),
    relationshipPrompt: say(character.relationshipPrompt),
    speechStyleGuide: say(character.speechStyleGuide),
    forbiddenBehaviors: character.forbiddenBehaviors ?? '',
    appearanceDescription: say(character.appearanceDescription),
    firstMessageContent: say(character.firstMessageContent),
    voiceId: character.voiceId,
    visibility: isShownIn('public', template) ? 'public' : 'unlisted',
    status: statusOfTemplate(template),
    visibleInOnboarding: isShownIn('onboarding', template),
    sortWeight: template.sortWeight ?? 0,
    origin: template.isOfficial ? 'official' : 'user_share',
    originUserId: character.ownerId ?? null,
    parentTemplateId: character.templateId ?? null,
    claimCount: template.claimCount,
    createdAt,
    updatedAt: changeTimes.reduce((latest, time) => (time > latest ? time : latest)),
  };
}

export const adminTemplateView = (template: Template): AdminCharacterTemplate => ({
  ...adminTemplateFields(template),
  agentCount: characters.all().filter(({ templateId }) => templateId === template.id).length,
});
