import { splitParagraphs } from '#chat/bubble/text/pieces.ts';
import { getConversationOwnerLabel } from '#core/messages/ownerLabels.ts';
import { getConversationUnavailableNotice } from '#core/messages/preview.ts';
import type { Conversation, PresenceStatus } from '#core/messages/types.ts';
import { clampTextToLines } from '#shell/ui/textLayout.ts';
import { formatConversationListTime } from '#shell/ui/times.ts';

/** The fonts of the preview: the same list as --font-ui in tokens.css. */
const PREVIEW_FONT =
  '400 13px ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "PingFang SC", "Noto Sans SC", sans-serif';

/** What the marks of formatted text enclose; the text itself stays. */
const enclosed = [
  /\*\*(.+?)\*\*/g,
  /__(.+?)__/g,
  /\*(.+?)\*/g,
  /_(.+?)_/g,
  /~~(.+?)~~/g,
  /`(.+?)`/g,
  /\[([^\]]+)\]\([^)]*\)/g,
];

const withoutMarkup = (text: string): string =>
  enclosed.reduce((rest, mark) => rest.replace(mark, '$1'), text).replace(/^(#+|[-*+])[ \t]+/gm, '');

/** The last paragraph of a message, cut to what one line has room for. A width of 0 cuts nothing. */
export function fitPreviewToOneLine(text: string, width: number, { byPerson = false } = {}): string {
  const plain = byPerson ? text : withoutMarkup(text);
  const line = splitParagraphs(plain.replace(/\r\n?/g, '\n')).at(-1)?.replace(/\s+/g, ' ') ?? '';
  return clampTextToLines(line, PREVIEW_FONT, width, 1).text;
}

const dotClasses: Record<PresenceStatus, string> = { online: 'bg-online', busy: 'bg-busy', offline: 'bg-offline' };

export const statusDotClass = (status: PresenceStatus): string => dotClasses[status];

/** Whether the character has ever been brought into the user's WeChat. */
export const hasWechatChannelBadge = ({ type, character }: Conversation): boolean =>
  type !== 'group' && Boolean(character?.wechatConnected || character?.wechatState);

interface RowOptions {
  /** 0 until it has been measured. */
  previewWidth: number;
  currentUserId?: string | null;
  /** The names of the user's own characters. */
  ownedCharacterNames?: ReadonlySet<string>;
}

/** What a row of the conversation list says. */
export function buildConversationRowViewModel(conversation: Conversation, { previewWidth, ...owner }: RowOptions) {
  const { type, character, availabilityStatus, unavailableReason: reason } = conversation;
  const isGroup = type === 'group';
  // Nothing that a person writes is markup.
  const byPerson = Boolean(conversation.peerUser) || conversation.lastMessageSenderType === 'user';
  const notice = availabilityStatus === 'unavailable' && reason ? getConversationUnavailableNotice(reason) : undefined;
  return {
    formattedTime: formatConversationListTime(conversation.lastMessageTime),
    previewText: fitPreviewToOneLine(notice?.previewText ?? (conversation.lastMessage || '暂无消息'), previewWidth, {
      byPerson,
    }),
    previewTone: notice ? ('warning' as const) : ('muted' as const),
    availabilityBadgeLabel: notice && (reason === 'access_revoked' ? '不可发送' : '已失效'),
    badgeLabel: getConversationOwnerLabel(conversation, owner),
    showStatusDot: !isGroup,
    showWechatBadge: hasWechatChannelBadge(conversation),
    showDesktopBadge: !isGroup && character?.desktopPresence?.connected === true,
    statusDotColorClassName: statusDotClass(conversation.status),
    wechatState: character?.wechatState,
  };
}
