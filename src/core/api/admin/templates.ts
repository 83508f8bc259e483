import { nonEmptyText, hasTexts, type Loose, number, numberOrNull, text, textOrNull, texts } from '#core/lib/read.ts';
import { numberOrZero, flag, shape } from '#core/lib/shape.ts';
import { type CharacterBasics, readCharacterBasics } from './characterBasics.ts';

/** A blueprint from which users' characters are made, as staff see it. */
export interface AdminCharacterTemplate extends CharacterBasics {
  id: string;
  name: string;
  slug: string | null;
  tagline: string | null;
  description: string | null;
  tags: string[];
  category: string | null;
  /** "public" or "unlisted". */
  visibility: string;
  /** "draft", "published" or "archived". */
  status: string;
  visibleInOnboarding: boolean;
  sortWeight: number;
  /** "official" or "user_share". */
  origin: string;
  originUserId: string | null;
  /** Set on a variant of another template. */
  parentTemplateId: string | null;
  claimCount: number;
  agentCount: number | null;
}

export function readAdminCharacterTemplate(raw: Loose): AdminCharacterTemplate | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    ...readCharacterBasics(raw),
    id: raw.id,
    name: text(raw.name),
    slug: textOrNull(raw.slug),
    tagline: textOrNull(raw.tagline),
    description: textOrNull(raw.description),
    tags: texts(raw.tags),
    category: textOrNull(raw.category),
    visibility: text(raw.visibility, 'unlisted'),
    status: text(raw.status, 'draft'),
    visibleInOnboarding: raw.visibleInOnboarding === true,
    sortWeight: number(raw.sortWeight, 0),
    origin: text(raw.origin),
    originUserId: nonEmptyText(raw.originUserId),
    parentTemplateId: nonEmptyText(raw.parentTemplateId),
    claimCount: number(raw.claimCount, 0),
    agentCount: numberOrNull(raw.agentCount),
  };
}

/** What the list tells of a template; its prompts can be long. */
export const readAdminCharacterTemplateRow = shape({
  id: text,
  name: text,
  avatarUrl: nonEmptyText,
  category: textOrNull,
  status: text,
  visibleInOnboarding: flag,
  sortWeight: numberOrZero,
  origin: text,
  parentTemplateId: nonEmptyText,
  claimCount: numberOrZero,
  agentCount: numberOrNull,
  updatedAt: text,
});
export type AdminCharacterTemplateRow = ReturnType<typeof readAdminCharacterTemplateRow>;
