import { useQueries } from '@tanstack/react-query';
import { fileAccessQueryOptions } from '#chat/fileAccess.ts';
import { parseJson, records, text } from '#core/lib/read.ts';
import { resolveFileUrl } from '#core/media/urls.ts';
import type { ChatMessage, MessagePart } from '#core/messages/types.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { type Dictionary, useI18n } from '#shell/i18n/useI18n.ts';
import { fileCacheKey, imageCacheKey } from '#shell/ui/imageKeys.ts';

export interface MessagePicture {
  id: string;
  fileId?: string | null;
  /** Absent while the address is being asked for, and when the picture has expired. */
  src?: string;
  imageKey: string | null;
  alt: string;
  width?: number | null;
  height?: number | null;
  /** The address of a single picture is being asked for. Without one and without this, none will come. */
  isLoading?: boolean;
  isExpired: boolean;
  expiredLabel?: string;
  imageRole?: MessagePart['imageRole'];
}

export function imagePartsOf({ parts, content, contentType }: ChatMessage): MessagePart[] {
  const found = (parts ?? []).filter(({ type }) => type === 'image');
  if (found.length > 0 || contentType !== 'image' || !content.startsWith('[')) return found;
  // An older form of the same.
  return records(parseJson(content)).filter(({ type }) => type === 'image') as object[] as MessagePart[];
}

/** The address that a message's content may be. */
export function pictureAddress(content: string): string | undefined {
  const address = resolveFileUrl(content) ?? '';
  return /^(https?:|data:image\/)/i.test(address) ? address : undefined;
}

/** What of a message can become a sticker. */
export function collectablePictures(message: ChatMessage): Pick<MessagePart, 'fileId' | 'url'>[] {
  const { contentType, content, fileId } = message;
  const parts = imagePartsOf(message).filter(({ imageRole }) => imageRole !== 'wechat_qrcode');
  const isPicture = contentType === 'image' || contentType === 'sticker';
  const single = isPicture ? [{ fileId: fileId ?? undefined, url: pictureAddress(content) }] : [];
  return (parts.length > 0 ? parts : single).filter((picture) => picture.fileId || picture.url);
}

const hasExpired = ({ hideWhenExpired, expiresAt }: MessagePart) =>
  hideWhenExpired === true && Date.parse(text(expiresAt)) <= serviceNow();

function toPicture(id: string, part: MessagePart, i: number, url: string | undefined, t: Dictionary): MessagePicture {
  const isExpired = hasExpired(part);
  const isWechatCode = part.imageRole === 'wechat_qrcode';
  const src = isExpired ? undefined : url;
  return {
    id: `${id}-part-image-${i}`,
    fileId: part.fileId,
    src,
    imageKey: fileCacheKey(part.fileId) ?? imageCacheKey(src, `chat-part-image-${i}`),
    alt: text(part.label).trim() || (isWechatCode ? t.chat.wechat_qrcode : t.chat.image_fallback(i + 1)),
    width: part.imageWidth,
    height: part.imageHeight,
    isExpired,
    expiredLabel: text(part.expiredLabel).trim() || (isWechatCode ? t.chat.wechat_qrcode_expired : undefined),
    imageRole: part.imageRole,
  };
}

/** The pictures of a message: a list, or a single one in the older form. */
export function useMessagePictures(message: ChatMessage): { pictures: MessagePicture[]; isSingle: boolean } {
  const t = useI18n();
  const { id, fileId, content, imageWidth: width, imageHeight: height } = message;
  const parts = imagePartsOf(message);
  const isSingle = parts.length === 0;
  const fileIds = [...new Set((isSingle ? [fileId] : parts.map((part) => part.fileId)).filter(Boolean))];
  const answers = useQueries({ queries: fileIds.map((file) => fileAccessQueryOptions('chat-image-access', file)) });
  const addressOf = (file: string | null | undefined, otherwise: string | undefined) =>
    file ? answers[fileIds.indexOf(file)]?.data?.url : otherwise;

  if (isSingle) {
    const src = addressOf(fileId, pictureAddress(content));
    const imageKey = fileCacheKey(fileId) ?? imageCacheKey(src, 'chat-image');
    const alt = t.chat.chat_image;
    const isLoading = answers.some(({ isPending }) => isPending);
    const picture = {
      id: `${id}-legacy-image`,
      fileId,
      src,
      imageKey,
      alt,
      width,
      height,
      isLoading,
      isExpired: false,
    };
    return { isSingle, pictures: [picture] };
  }
  return {
    isSingle,
    pictures: parts.map((part, i) => toPicture(id, part, i, addressOf(part.fileId, part.url), t)),
  };
}
