import { queryOptions } from '@tanstack/react-query';
import { getDiscoverableTemplates } from '#core/api/agents.ts';
import { getPublicGroups, type PublicGroup } from '#core/api/conversations.ts';
import { resolveFileUrl } from '#core/media/urls.ts';
import { toDiscoverTemplateCard } from './discoverCards.ts';

const LIMIT = 50;

async function findTemplates(q?: string) {
  const { templates } = await getDiscoverableTemplates({ visibility: 'public,onboarding', q, limit: LIMIT });
  return templates.map(toDiscoverTemplateCard);
}

const withPictures = (group: PublicGroup): PublicGroup => ({
  ...group,
  avatarUrl: resolveFileUrl(group.avatarUrl),
  groupAvatarMembers: group.groupAvatarMembers?.map(({ name, avatarUrl }) => ({
    name,
    avatarUrl: resolveFileUrl(avatarUrl),
  })),
});

async function findGroups(options: { q?: string; exploreOnly?: boolean }) {
  const { conversations } = await getPublicGroups({ ...options, limit: LIMIT });
  return conversations.map(withPictures);
}

export const plazaDiscoverTemplatesQuery = queryOptions({
  queryKey: ['plaza', 'discover-templates'],
  queryFn: () => findTemplates(),
  staleTime: 30_000,
});

export const plazaPublicGroupsQuery = queryOptions({
  queryKey: ['plaza', 'public-groups'],
  queryFn: () => findGroups({ exploreOnly: true }),
  staleTime: 30_000,
});

/** A search starts when the typing has paused for so long. */
export const PLAZA_SEARCH_DEBOUNCE_MS = 300;

export const plazaTemplateSearchQuery = (q: string) =>
  queryOptions({
    queryKey: ['plaza', 'search-templates', q],
    queryFn: () => findTemplates(q),
    enabled: q !== '',
    staleTime: 10_000,
  });

export const plazaGroupSearchQuery = (q: string) =>
  queryOptions({
    queryKey: ['plaza', 'search-groups', q],
    queryFn: () => findGroups({ q }),
    enabled: q !== '',
    staleTime: 10_000,
  });
