import {
  filledText,
  hasTexts,
  type Loose,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textOrNull,
  texts,
} from '#core/lib/read.ts';

/** A character as staff see it, in their list and on its own page. */
export interface AdminCharacterAgent {
  id: string;
  displayName: string;
  avatarUrl: string | null;
  coverUrl: string | null;
  kind: string;
  /** "active", "archived" or "suspended". */
  status: string;
  /** "roleplay", "agent" or "hermes". */
  mode?: string;
  /** "pending", "running", "ready" or "failed". */
  initStatus: string;
  characterGrain?: number;
  gender: string | null;
  currentStatus: string;
  /** Null for those of the house. */
  ownerUserId: string | null;
  ownerLabel: string | null;
  sourceTemplateId: string | null;
  sourceTemplateName: string | null;
  interestTags: string[];
  voiceId: string | null;
  settingPrompt: string;
  relationshipPrompt: string | null;
  speechStyleGuide: string | null;
  forbiddenBehaviors: string | null;
  appearanceDescription: string | null;
  firstMessageContent: string | null;
  momentsEnabled?: boolean;
  proactiveEnabled?: boolean;
  statusUpdatesEnabled?: boolean;
  timelineVisible?: boolean;
  /** "open", "friends_only" or "closed". */
  strangerChatPolicy?: string;
  friendshipPolicy?: string;
  groupJoinPolicy?: string;
  // Written by the service's own agents, in any shape.
  enrichedPersona?: unknown;
  behaviorProfile?: unknown;
  workProfile?: unknown;
  styleExamples?: unknown;
  baseScheduleTemplate?: unknown;
  createdAt: string;
  updatedAt: string;
}

export function readAdminCharacterAgent(raw: Loose): AdminCharacterAgent | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    id: raw.id,
    displayName: text(raw.displayName),
    avatarUrl: filledText(raw.avatarUrl),
    coverUrl: filledText(raw.coverUrl),
    kind: text(raw.kind),
    status: text(raw.status),
    mode: optionalText(raw.mode),
    initStatus: text(raw.initStatus),
    characterGrain: optionalNumber(raw.characterGrain),
    gender: textOrNull(raw.gender),
    currentStatus: text(raw.currentStatus),
    ownerUserId: filledText(raw.ownerUserId),
    ownerLabel: filledText(raw.ownerLabel),
    sourceTemplateId: filledText(raw.sourceTemplateId),
    sourceTemplateName: filledText(raw.sourceTemplateName),
    interestTags: texts(raw.interestTags),
    voiceId: textOrNull(raw.voiceId),
    settingPrompt: text(raw.settingPrompt),
    relationshipPrompt: textOrNull(raw.relationshipPrompt),
    speechStyleGuide: textOrNull(raw.speechStyleGuide),
    forbiddenBehaviors: textOrNull(raw.forbiddenBehaviors),
    appearanceDescription: textOrNull(raw.appearanceDescription),
    firstMessageContent: textOrNull(raw.firstMessageContent),
    momentsEnabled: optionalFlag(raw.momentsEnabled),
    proactiveEnabled: optionalFlag(raw.proactiveEnabled),
    statusUpdatesEnabled: optionalFlag(raw.statusUpdatesEnabled),
    timelineVisible: optionalFlag(raw.timelineVisible),
    strangerChatPolicy: optionalText(raw.strangerChatPolicy),
    friendshipPolicy: optionalText(raw.friendshipPolicy),
    groupJoinPolicy: optionalText(raw.groupJoinPolicy),
    enrichedPersona: raw.enrichedPersona,
    behaviorProfile: raw.behaviorProfile,
    workProfile: raw.workProfile,
    styleExamples: raw.styleExamples,
    baseScheduleTemplate: raw.baseScheduleTemplate,
    createdAt: text(raw.createdAt),
    updatedAt: text(raw.updatedAt),
  };
}
