import * as v from 'valibot';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import type { CharacterTemplate } from '#core/api/characters.ts';
import { mainConversation } from '../../records/conversations.ts';
import { adopt, isShownIn, templateFor, templatesFor, templateView } from '../../records/templates.ts';
import { includesSearch } from '../../server/lists.ts';
import { cursorPage, cursorParams } from '../../server/paging.ts';
import { userRoutes } from '../../server/router.ts';

const TemplateQuery = v.object({
  ...cursorParams,
  visibility: v.optional(v.string()),
  category: v.optional(v.string()),
  q: v.optional(v.string(), ''),
});

export const templateRoutes = userRoutes({
  'GET /characters/templates': ({ user }): { templates: CharacterTemplate[] } => ({
    templates: templatesFor(user).map(templateView),
  }),

  'GET /templates': ({ user, readQuery }): { templates: DiscoverTemplate[]; nextCursor: string | null } => {
    const { visibility, category, q, ...page } = readQuery(TemplateQuery);
    const found = templatesFor(user)
      .filter((template) => !visibility || isShownIn(visibility, template))
      .map(templateView)
      .filter((template) => !category || template.category === category)
      .filter(({ name, tagline, description, tags }) => includesSearch(q, name, tagline, description, ...tags));
    const { items, nextCursor } = cursorPage(found, page);
    return { templates: items, nextCursor };
  },

  'POST /templates/:id/instantiate': ({ user, params }): { conversationId: string } => {
    const character = adopt(user, templateFor(user, params.id), 'plaza');
    return { conversationId: mainConversation(user.id, { kind: 'agent', id: character.id }).id };
  },
});
