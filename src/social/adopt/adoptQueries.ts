import { queryOptions } from '@tanstack/react-query';
import { type CharacterTemplate, getTemplates } from '#core/api/characters.ts';
import { agentTemplateQueryKeys } from '#core/query/keys.ts';

/** What the sheet shows of a template. */
export interface AdoptCharacter {
  id: string;
  name: string;
  avatarUrl?: string | null;
  illustrationUrl?: string;
  bio: string;
}

const mapTemplateToCharacter = (template: CharacterTemplate): AdoptCharacter => ({
  id: template.id,
  name: template.name,
  avatarUrl: template.avatarUrl,
  illustrationUrl: template.coverUrl || undefined,
  bio: template.tagline || template.description || '',
});

/** The service takes no filters and answers with all templates at once: the filters only tell cache entries apart. */
export const characterTemplateListQuery = ({ status, limit }: { status: string; limit: number }) =>
  queryOptions({
    queryKey: agentTemplateQueryKeys.list(new URLSearchParams({ status, limit: String(limit) }).toString()),
    queryFn: async () => (await getTemplates()).templates.map(mapTemplateToCharacter),
    staleTime: 30_000,
  });
