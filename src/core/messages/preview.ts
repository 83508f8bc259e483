import { richCardPreviewText } from './richCards.ts';
import type { ChatMessage, UnavailableReason } from './types.ts';

const placeholders: Readonly<Record<string, string>> = {
  voice: '[语音]',
  image: '[图片]',
  video: '[视频]',
  file: '[文件]',
  sticker: '[表情]',
  wechat_qrcode_card: '[微信接入]',
  character_invitation: '[角色邀请]',
  character_preset_card_group: '[角色推荐]',
};

/** What stands for a message that is no text; undefined for texts. */
export const placeholderFor = (contentType = 'text'): string | undefined =>
  Object.hasOwn(placeholders, contentType) ? placeholders[contentType] : undefined;

/** The one line that the conversation list shows of a message. */
export const messagePreviewText = ({ content, contentType }: Pick<ChatMessage, 'content' | 'contentType'>): string =>
  richCardPreviewText(content, contentType) ?? placeholderFor(contentType) ?? content;

interface UnavailableNotice {
  title: string;
  message: string;
  previewText: string;
}

const characterNotices: Readonly<Record<UnavailableReason, UnavailableNotice>> = {
  access_revoked: {
    title: '暂时无法查看这个角色',
    message: '你当前没有查看这个角色的权限。',
    previewText: '当前无法查看该角色',
  },
  deleted: {
    title: '该角色已不存在',
    message: '这个角色可能已被删除或不再可用。',
    previewText: '该角色已不存在',
  },
};

const conversationNotices: Readonly<Record<UnavailableReason, UnavailableNotice>> = {
  access_revoked: {
    title: '无法继续发送消息',
    message: '这个会话仍保留历史记录，但你当前无法继续发送消息。',
    previewText: '无法继续发送消息',
  },
  deleted: {
    title: '该会话已失效',
    message: '这个会话对应的对象已不存在，历史消息仅保留本地快照。',
    previewText: '该会话已失效',
  },
};

export const getCharacterUnavailableNotice = (reason: UnavailableReason) => ({ reason, ...characterNotices[reason] });

export const getConversationUnavailableNotice = (reason: UnavailableReason) => ({
  reason,
  ...conversationNotices[reason],
});
