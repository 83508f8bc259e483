import { useQueryClient } from '@tanstack/react-query';
import { useState, type ReactNode } from 'react';
import { renewFileAccess } from '#chat/fileAccess.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { ImageLightbox } from '#shell/overlays/ImageLightbox.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { QrCode } from '#shell/ui/QrCode.tsx';
import { type MessagePicture, useMessagePictures } from './pictures.ts';

/** The place that a picture takes, before it has loaded. */
const ratioOf = ({ width, height }: MessagePicture, otherwise: string) =>
  width && height && width > 0 && height > 0 ? `${width} / ${height}` : otherwise;

interface MessagePicturesProps {
  message: ChatMessage;
  align: 'left' | 'right';
}

/** The pictures of a message, and the viewer that shows them large. */
export function MessagePictures({ message, align }: MessagePicturesProps) {
  const { chat } = useI18n();
  const { pictures, isSingle } = useMessagePictures(message);
  const [openId, setOpenId] = useState<string | null>(null);
  const viewable = pictures.flatMap((picture) => (picture.src ? { ...picture, src: picture.src } : []));
  const openIndex = viewable.findIndex(({ id }) => id === openId);
  const altPrefix = align === 'right' ? chat.sent_image : chat.chat_image;
  const [first] = pictures;
  return (
    <>
      {isSingle && first
        ? renderMessageImage({ image: first, alt: altPrefix, loadingLabel: chat.image_loading, onOpen: setOpenId })
        : renderMessageImageGrid({ images: pictures, altPrefix, onOpen: setOpenId })}
      <ImageLightbox
        isOpen={openIndex >= 0}
        onClose={() => setOpenId(null)}
        images={viewable}
        activeIndex={openIndex}
        onActiveIndexChange={(index) => setOpenId(viewable[index]?.id ?? null)}
        testIdPrefix="chat-bubble-preview"
      />
    </>
  );
}

interface ImageOptions {
  image: MessagePicture;
  alt: string;
  loadingLabel: string;
  onOpen: (id: string) => void;
}

const renderMessageImage = ({ image, alt, loadingLabel, onOpen }: ImageOptions) => (
  <div className="w-60 max-w-[min(50vw,100%)]">
    <PictureButton picture={image} ratio={ratioOf(image, '4 / 3')} onOpen={onOpen}>
      {image.isLoading ? (
        <span role="img" aria-label={loadingLabel} className="bg-raised animate-skeleton size-full" />
      ) : (
        <PictureOrLabel picture={image} alt={alt} />
      )}
    </PictureButton>
  </div>
);

interface ImageGridOptions {
  images: readonly MessagePicture[];
  /** Names a picture that has no name of its own. */
  altPrefix: string;
  onOpen: (id: string) => void;
}

const renderMessageImageGrid = ({ images, altPrefix, onOpen }: ImageGridOptions) => (
  <div
    className={mergeClassNames(
      'grid w-60 max-w-[min(70vw,100%)] gap-1.5',
      images.length === 2 && 'grid-cols-2',
      images.length > 2 && 'grid-cols-3',
    )}
  >
    {images.map((picture, i) => (
      <PictureButton
        key={picture.id}
        picture={picture}
        ratio={ratioOf(picture, '1 / 1')}
        testId={`chat-bubble-image-grid-item-${i}`}
        onOpen={onOpen}
      >
        <PictureOrLabel picture={picture} alt={picture.alt || `${altPrefix} ${i + 1}`} />
      </PictureButton>
    ))}
  </div>
);

interface PictureButtonProps {
  picture: MessagePicture;
  ratio: string;
  testId?: string;
  onOpen: (id: string) => void;
  children: ReactNode;
}

const PictureButton = ({ picture, ratio, testId, onOpen, children }: PictureButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    disabled={!picture.src}
    onClick={() => onOpen(picture.id)}
    style={{ aspectRatio: ratio }}
    className="bg-raised grid w-full cursor-zoom-in place-items-center overflow-hidden rounded-lg disabled:cursor-default"
  >
    {children}
  </button>
);

function Picture({ picture: { src, imageKey, fileId }, alt }: { picture: MessagePicture; alt: string }) {
  const client = useQueryClient();
  return (
    <CachedImage
      imageKey={imageKey}
      src={src}
      alt={alt}
      draggable={false}
      // At the first failure: `onError` comes only after several tries.
      onErrorCapture={() => fileId && void renewFileAccess(client, 'chat-image-access', fileId)}
      className="size-full object-cover"
    />
  );
}

function PictureOrLabel({ picture, alt }: { picture: MessagePicture; alt: string }) {
  const { src, imageRole, expiredLabel } = picture;
  if (!src) return <span className="text-2xs text-muted p-2 text-center">{expiredLabel || alt}</span>;
  if (imageRole !== 'wechat_qrcode') return <Picture picture={picture} alt={alt} />;
  return (
    <span className="grid size-full place-items-center bg-white p-3 text-black">
      <QrCode value={src} label={alt} size={Math.min(192, picture.width || 192)} margin={1} className="max-w-full" />
    </span>
  );
}
