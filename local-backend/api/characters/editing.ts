import type { AgentEditContext } from '#core/api/agents.ts';
import { PersonalizationFields } from '../../records/characterFields.ts';
import { characterFor, characterView } from '../../records/characters.ts';
import { areFriends } from '../../records/friendships.ts';
import { changePersonalLayer, personalLayer } from '../../records/personalizations.ts';
import { checkedPictures } from '../../records/pictures.ts';
import { say } from '../../server/context.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';

export const editingRoutes = userRoutes({
  /** A holder gets the character as everybody sees it, and the one prompt that a personal layer replaces. */
  'GET /agents/:id/edit-context': ({ user, params }): AgentEditContext => {
    const character = characterFor(user, params.id);
    if (character.ownerId === user.id) {
      return { agent: characterView(character, user.id), editPermission: 'creator', personalizationOverride: null };
    }
    if (!areFriends(user, { kind: 'agent', id: character.id })) return { editPermission: 'holder' };
    const layer = personalLayer(user.id, character.id);
    return {
      agent: { ...characterView(character), relationshipPrompt: say(character.relationshipPrompt) },
      editPermission: 'holder',
      personalizationOverride: layer ?? null,
      relationshipPromptOverride: layer?.relationshipPromptOverride ?? null,
    };
  },

  'PATCH /agents/:id/personalization-override': ({ user, params, readBody }) => {
    const character = characterFor(user, params.id);
    if (character.ownerId === user.id) refuse(403, 'FORBIDDEN', '创建者请直接编辑角色');
    if (!areFriends(user, { kind: 'agent', id: character.id })) refuse(403, 'FORBIDDEN', '请先添加这个角色');
    const layer = checkedPictures(readBody(PersonalizationFields), character, personalLayer(user.id, character.id));
    changePersonalLayer(user.id, character.id, layer);
  },
});
