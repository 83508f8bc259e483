import type { DiscoverTemplate } from '#core/api/agents.ts';
import { number } from '#core/lib/read.ts';
import { resolveFileUrl } from '#core/media/urls.ts';

/** A character that anybody can start from, as the cards show it. */
export interface DiscoverTemplateCard {
  id: string;
  displayName: string;
  avatarUrl?: string;
  coverUrl?: string;
  interestTags: readonly string[];
  isOfficial: boolean;
  claimCount: number;
  _template: DiscoverTemplate;
}

export const toDiscoverTemplateCard = (template: DiscoverTemplate): DiscoverTemplateCard => ({
  id: template.id,
  displayName: template.name,
  avatarUrl: resolveFileUrl(template.avatarUrl),
  coverUrl: resolveFileUrl(template.coverUrl),
  interestTags: template.tags ?? [],
  isOfficial: template.isOfficial ?? false,
  claimCount: template.claimCount ?? 0,
  _template: template,
});

/** What a character says of itself, in one paragraph. */
export function templateCardPreview({ _template: template }: DiscoverTemplateCard): string | undefined {
  const preview = (template.description || template.tagline || '').replace(/\s+/g, ' ').trim();
  return preview || undefined;
}

/** 9999 · 1.2万 · 12万 */
export function formatCompactCount(value: unknown): string {
  const count = Math.max(0, number(value, 0));
  if (count < 10_000) return String(count);
  const tenThousands = count / 10_000;
  return `${Number(tenThousands.toFixed(tenThousands < 10 ? 1 : 0))}万`;
}

export const joinCardStats = (parts: readonly string[]): string => parts.filter(Boolean).join(' · ');

const aspectClasses = ['aspect-4/5', 'aspect-square', 'aspect-5/6', 'aspect-3/4', 'aspect-6/5'];

/** The shape of a card's picture: the same for an id wherever and whenever it is shown. */
export function masonryAspectClass(id: string): string {
  let hash = 0;
  for (let i = 0; i < id.length; i++) hash = (hash * 31 + id.charCodeAt(i)) | 0;
  return aspectClasses[Math.abs(hash) % aspectClasses.length] ?? '';
}
