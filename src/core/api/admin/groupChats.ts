import { fieldsOf, hasTexts, type Loose, nonEmptyText, number, numberOrNull, text } from '#core/lib/read.ts';
import { listOf, optionalRecord, shape } from '#core/lib/shape.ts';

const readOwner = shape({ id: text, nickname: nonEmptyText, avatarUrl: nonEmptyText });

const readMemberFields = shape({
  id: text,
  /** "user" or "character". */
  type: text,
  name: text,
  avatarUrl: nonEmptyText,
  role: text,
  /** Of a character: the name of the user who holds it. */
  ownerName: nonEmptyText,
});
export type AdminGroupMember = ReturnType<typeof readMemberFields>;

const readMember = (raw: Loose) => (hasTexts(raw, 'type') ? readMemberFields(raw) : undefined);

const readGroupFields = shape({
  name: nonEmptyText,
  avatarUrl: nonEmptyText,
  publicNumericId: (value) => nonEmptyText(value) ?? numberOrNull(value),
  status: text,
  visibility: text,
  lastMessagePreview: nonEmptyText,
  lastMsgAt: nonEmptyText,
  owner: (value) => optionalRecord(readOwner)(value) ?? null,
  members: listOf(readMember),
});

export function readAdminGroupChat(value: unknown) {
  const group = readGroupFields(value);
  return { ...group, memberCount: number(fieldsOf(value).memberCount, group.members.length) };
}
export type AdminGroupChatDetail = ReturnType<typeof readAdminGroupChat>;
