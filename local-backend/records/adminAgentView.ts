import type { AdminCharacterAgent } from '#core/api/admin/characterAgents.ts';
import { say } from '../server/context.ts';
import { users } from '../server/users.ts';
import { type Character, characters } from './characters.ts';
import { templates } from './templates.ts';

/** A character as staff see it, prompts included. */
export function adminAgentView(character: Character): AdminCharacterAgent {
  const owner = users.get(character.ownerId);
  const template = templates.get(character.templateId);
  const model = characters.get(template?.characterId);
  return {
    ...character.settings,
    id: character.id,
    displayName: say(character.name),
    avatarUrl: character.avatarUrl,
    coverUrl: character.coverUrl,
    kind: character.ownerId ? 'user' : 'official',
    status: character.status ?? 'active',
    mode: character.mode ?? 'agent',
    characterGrain: character.characterGrain,
    // Characters speak from a script here, so there is nothing to prepare.
    initStatus: 'ready',
    gender: character.genderText || character.gender,
    currentStatus: say(character.statusText ?? ''),
    ownerUserId: owner?.id ?? null,
    ownerLabel: owner ? say(owner.nickname) : '官方',
    sourceTemplateId: template?.id ?? null,
    sourceTemplateName: model ? say(model.name) : null,
    interestTags: character.tags.map(say),
    voiceId: character.voiceId || null,
    settingPrompt: say(character.settingPrompt),
    relationshipPrompt: say(character.relationshipPrompt),
    speechStyleGuide: say(character.speechStyleGuide),
    forbiddenBehaviors: character.forbiddenBehaviors ?? null,
    appearanceDescription: say(character.appearanceDescription),
    firstMessageContent: say(character.firstMessageContent),
    createdAt: character.createdAt,
    updatedAt: character.updatedAt ?? character.createdAt,
  };
}
