import {
  nonEmptyText,
  hasTexts,
  type Loose,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textOrNull,
} from '#core/lib/read.ts';
import { shape } from '#core/lib/shape.ts';
import { type CharacterBasics, readCharacterBasics } from './characterBasics.ts';

/** A character as staff see it on its own page. */
export interface AdminCharacterAgent extends CharacterBasics {
  id: string;
  displayName: string;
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
  /** Null for built-in characters. */
  ownerUserId: string | null;
  ownerLabel: string | null;
  sourceTemplateId: string | null;
  sourceTemplateName: string | null;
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
}

export function readAdminCharacterAgent(raw: Loose): AdminCharacterAgent | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return {
    ...readCharacterBasics(raw),
    id: raw.id,
    displayName: text(raw.displayName),
    kind: text(raw.kind),
    status: text(raw.status),
    mode: optionalText(raw.mode),
    initStatus: text(raw.initStatus),
    characterGrain: optionalNumber(raw.characterGrain),
    gender: textOrNull(raw.gender),
    currentStatus: text(raw.currentStatus),
    ownerUserId: nonEmptyText(raw.ownerUserId),
    ownerLabel: nonEmptyText(raw.ownerLabel),
    sourceTemplateId: nonEmptyText(raw.sourceTemplateId),
    sourceTemplateName: nonEmptyText(raw.sourceTemplateName),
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
  };
}

/** What the list tells of a character; its prompts can be long. */
export const readAdminCharacterAgentRow = shape({
  id: text,
  displayName: text,
  avatarUrl: nonEmptyText,
  kind: text,
  status: text,
  mode: optionalText,
  initStatus: text,
  characterGrain: optionalNumber,
  ownerUserId: nonEmptyText,
  ownerLabel: nonEmptyText,
  updatedAt: text,
});
export type AdminCharacterAgentRow = ReturnType<typeof readAdminCharacterAgentRow>;
