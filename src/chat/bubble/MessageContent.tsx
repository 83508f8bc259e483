import { mergeClassNames } from '#core/lib/classNames.ts';
import { text } from '#core/lib/read.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { parseToolApprovalRejection, parseToolApprovalRequest } from '#chat/cards/toolApproval.ts';
import { VoiceMessageBubble } from '#chat/voice/VoiceMessageBubble.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { MessagePictures } from './MessagePictures.tsx';
import { pictureAddress, imagePartsOf } from './pictures.ts';
import { renderLightNovelText } from './text/lightNovel.tsx';
import { renderMessageText, renderPlainMessageText } from './text/messageText.tsx';

interface MessageContentProps {
  message: ChatMessage;
  align: 'left' | 'right';
  variant?: 'default' | 'light_novel';
  offlineActionTestId?: string;
}

/** What a message holds: words, pictures, a sticker or a voice. */
export function MessageContent(props: MessageContentProps) {
  const { message, align } = props;
  const { contentType, parts, content } = message;
  const partText = (parts ?? [])
    .flatMap((part) => (part.type === 'text' ? text(part.text).trim() : []))
    .filter(Boolean)
    .join('\n');
  if (contentType === 'image' || imagePartsOf(message).length > 0) {
    return (
      <>
        {partText && <TextBubble {...props} words={partText} />}
        <MessagePictures message={message} align={align} />
      </>
    );
  }
  if (contentType === 'voice') {
    return (
      <VoiceMessageBubble
        messageId={message.id}
        fileId={message.fileId}
        transcript={content}
        transcriptStatus={message.transcriptStatus}
        align={align}
        characterId={align === 'left' ? message.senderId : undefined}
      />
    );
  }
  if (contentType === 'sticker') return <Sticker message={message} align={align} />;
  const isMarker = align === 'left' && (parseToolApprovalRequest(content) ?? parseToolApprovalRejection(content));
  const words = partText || (isMarker ? '' : content);
  return words ? <TextBubble {...props} words={words} /> : null;
}

interface TextBubbleProps extends MessageContentProps {
  words: string;
}

function TextBubble({ message: { isStreaming }, align, variant, offlineActionTestId, words }: TextBubbleProps) {
  const isNovel = align === 'left' && variant === 'light_novel';
  return (
    <div
      className={mergeClassNames(
        'text-md max-w-full px-3.5 py-2.5 wrap-anywhere whitespace-pre-wrap',
        align === 'right' ? 'bubble-own' : 'bubble-other',
        isNovel && 'px-5 py-4',
        // Lines that have been read don't jump while more words come.
        isStreaming && 'text-wrap',
      )}
    >
      {align === 'right' && renderPlainMessageText(words)}
      {align === 'left' && (isNovel ? renderLightNovelText(words) : renderMessageText(words, offlineActionTestId))}
      {isStreaming && <span className="animate-spark bg-spark ml-1.5 inline-block size-2 rounded-full align-middle" />}
    </div>
  );
}

function Sticker({ message, align }: Pick<MessageContentProps, 'message' | 'align'>) {
  const { chat } = useI18n();
  const part = message.parts?.find(({ type }) => type === 'sticker');
  return (
    <CachedImage
      src={text(part?.sourceUrl).trim() || pictureAddress(message.content)}
      alt={text(part?.description).trim() || text(part?.emoji).trim() || chat.sticker}
      loading="lazy"
      draggable={false}
      className={mergeClassNames('size-40 object-contain', align === 'right' ? 'object-right' : 'object-left')}
    />
  );
}
