import { nonEmptyText, hasTexts, type Loose, number, numberOrNull, readList, readOne, text } from '#core/lib/read.ts';

interface AdminGroupOwner {
  id: string;
  nickname: string | null;
  avatarUrl: string | null;
}

export interface AdminGroupMember {
  id: string;
  /** "user" or "character". */
  type: string;
  name: string;
  avatarUrl: string | null;
  role: string;
  /** Of a character: the name of the user who holds it. */
  ownerName: string | null;
}

export interface AdminGroupChatDetail {
  name: string | null;
  avatarUrl: string | null;
  publicNumericId: string | number | null;
  status: string;
  visibility: string;
  memberCount: number;
  lastMessagePreview: string | null;
  lastMsgAt: string | null;
  owner: AdminGroupOwner | null;
  members: AdminGroupMember[];
}

function readOwner(raw: Loose): AdminGroupOwner | undefined {
  if (!hasTexts(raw, 'id')) return undefined;
  return { id: raw.id, nickname: nonEmptyText(raw.nickname), avatarUrl: nonEmptyText(raw.avatarUrl) };
}

function readMember(raw: Loose): AdminGroupMember | undefined {
  if (!hasTexts(raw, 'id', 'type')) return undefined;
  return {
    id: raw.id,
    type: raw.type,
    name: text(raw.name),
    avatarUrl: nonEmptyText(raw.avatarUrl),
    role: text(raw.role),
    ownerName: nonEmptyText(raw.ownerName),
  };
}

export function readAdminGroupChat(raw: Loose): AdminGroupChatDetail {
  const members = readList(raw.members, readMember);
  return {
    name: nonEmptyText(raw.name),
    avatarUrl: nonEmptyText(raw.avatarUrl),
    publicNumericId: nonEmptyText(raw.publicNumericId) ?? numberOrNull(raw.publicNumericId),
    status: text(raw.status),
    visibility: text(raw.visibility),
    memberCount: number(raw.memberCount, members.length),
    lastMessagePreview: nonEmptyText(raw.lastMessagePreview),
    lastMsgAt: nonEmptyText(raw.lastMsgAt),
    owner: readOne(raw.owner, readOwner) ?? null,
    members,
  };
}
