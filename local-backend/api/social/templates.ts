import * as v from 'valibot';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import type { CharacterTemplate } from '#core/api/characters.ts';
import { mainConversation } from '../../records/conversations.ts';
import { adopt, templates, templateView } from '../../records/templates.ts';
import { cursorPage, cursorParams } from '../../server/paging.ts';
import { userRoutes } from '../../server/router.ts';

const TemplateQuery = v.object({
  ...cursorParams,
  visibility: v.optional(v.string()),
  category: v.optional(v.string()),
  q: v.optional(v.string(), ''),
});

export const templateRoutes = userRoutes({
  'GET /characters/templates': (): { templates: CharacterTemplate[] } => ({
    templates: templates.all().map(templateView),
  }),

  'GET /templates': ({ readQuery }): { templates: DiscoverTemplate[]; nextCursor: string | null } => {
    const { visibility, category, q, ...page } = readQuery(TemplateQuery);
    const found = templates
      .all()
      .filter((template) => !visibility || template.visibility.split(',').some((each) => visibility.includes(each)))
      .map(templateView)
      .filter((template) => !category || template.category === category)
      .filter(({ name, tagline, tags }) => [name, tagline, ...tags].join(' ').toLowerCase().includes(q.toLowerCase()));
    const { items, nextCursor } = cursorPage(found, page);
    return { templates: items, nextCursor };
  },

  'POST /templates/:id/instantiate': ({ user, params }): { conversationId: string } => {
    const character = adopt(user, templates.need(params.id));
    return { conversationId: mainConversation(user.id, { kind: 'agent', id: character.id }).id };
  },
});
