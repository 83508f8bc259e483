import { filledText, hasTexts, type Loose, number, numberOrNull, text, textOrNull, texts } from '#core/lib/read.ts';

/** A blueprint from which users' characters are made, as staff see it. */
export interface AdminCharacterTemplate {
  id: string;
  name: string;
  slug: string | null;
  tagline: string | null;
  description: string | null;
  avatarUrl: string | null;
  coverUrl: string | null;
  tags: string[];
  interestTags: string[];
  category: string | null;
  settingPrompt: string;
  relationshipPrompt: string | null;
  speechStyleGuide: string | null;
  forbiddenBehaviors: string | null;
  appearanceDescription: string | null;
  firstMessageContent: string | null;
  voiceId: string | null;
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
  createdAt: string;
  updatedAt: string;
}

export function readAdminCharacterTemplate(raw: Loose): AdminCharacterTemplate | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    name: text(raw.name),
    slug: textOrNull(raw.slug),
    tagline: textOrNull(raw.tagline),
    description: textOrNull(raw.description),
    avatarUrl: filledText(raw.avatarUrl),
    coverUrl: filledText(raw.coverUrl),
    tags: texts(raw.tags),
    interestTags: texts(raw.interestTags),
    category: textOrNull(raw.category),
    settingPrompt: text(raw.settingPrompt),
    relationshipPrompt: textOrNull(raw.relationshipPrompt),
    speechStyleGuide: textOrNull(raw.speechStyleGuide),
    forbiddenBehaviors: textOrNull(raw.forbiddenBehaviors),
    appearanceDescription: textOrNull(raw.appearanceDescription),
    firstMessageContent: textOrNull(raw.firstMessageContent),
    voiceId: textOrNull(raw.voiceId),
    visibility: text(raw.visibility, 'unlisted'),
    status: text(raw.status, 'draft'),
    visibleInOnboarding: raw.visibleInOnboarding === true,
    sortWeight: number(raw.sortWeight, 0),
    origin: text(raw.origin),
    originUserId: filledText(raw.originUserId),
    parentTemplateId: filledText(raw.parentTemplateId),
    claimCount: number(raw.claimCount, 0),
    agentCount: numberOrNull(raw.agentCount),
    createdAt: text(raw.createdAt),
    updatedAt: text(raw.updatedAt),
  };
}
