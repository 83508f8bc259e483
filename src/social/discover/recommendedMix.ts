import type { PublicGroup } from '#core/api/conversations.ts';
import type { FeedPost } from '#core/api/feed.ts';
import type { DiscoverTemplateCard } from './discoverCards.ts';

export type DiscoverFeedItem =
  | { kind: 'post'; id: string; post: FeedPost }
  | { kind: 'agent'; id: string; agent: DiscoverTemplateCard }
  | { kind: 'group'; id: string; group: PublicGroup };

export const toPostItems = (posts: readonly FeedPost[]): DiscoverFeedItem[] =>
  posts.map((post) => ({ kind: 'post', id: `post-${post.id}`, post }));

export const toAgentItems = (agents: readonly DiscoverTemplateCard[]): DiscoverFeedItem[] =>
  agents.map((agent) => ({ kind: 'agent', id: `agent-${agent.id}`, agent }));

export const toGroupItems = (groups: readonly PublicGroup[]): DiscoverFeedItem[] =>
  groups.map((group) => ({ kind: 'group', id: `group-${group.id}`, group }));

export const newShuffleKey = (): string => Math.random().toString(36).slice(2);

/** Numbers from 0 to 1, both included, that depend only on the text: its FNV-1a hash, mixed anew for each. */
function seededRandom(seed: string): () => number {
  let state = 2166136261;
  for (let i = 0; i < seed.length; i++) state = Math.imul(state ^ seed.charCodeAt(i), 16777619);
  return () => {
    state = Math.imul(state ^ (state >>> 15), 2246822507);
    state = Math.imul(state ^ (state >>> 13), 3266489909);
    return ((state ^ (state >>> 16)) >>> 0) / 0xffff_ffff;
  };
}

function shuffle<Card extends { id: string }>(cards: readonly Card[], key: string): Card[] {
  const random = seededRandom(`${key}:${cards.map(({ id }) => id).join('|')}`);
  const shuffled = [...cards];
  for (let i = shuffled.length - 1; i > 0; i--) {
    const j = Math.min(Math.floor(random() * (i + 1)), i);
    const [last, drawn] = [shuffled[i], shuffled[j]];
    if (last && drawn) [shuffled[i], shuffled[j]] = [drawn, last];
  }
  return shuffled;
}

const POSTS_BETWEEN_CARDS = 3;

/** The posts in their order, with a shuffled card after every third and the other cards at the end. */
export function mixRecommended<Item extends { id: string }>(
  posts: readonly Item[],
  cards: readonly Item[],
  shuffleKey: string,
): Item[] {
  const remaining = shuffle(cards, shuffleKey);
  const mixed = posts.flatMap((post, index) =>
    (index + 1) % POSTS_BETWEEN_CARDS === 0 ? [post, ...remaining.splice(0, 1)] : [post],
  );
  return [...mixed, ...remaining];
}
