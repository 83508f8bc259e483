import { ImageIcon } from 'lucide-react';
import { ImageLightbox } from '#shell/overlays/ImageLightbox.tsx';
import { Avatar } from '#shell/ui/Avatar.tsx';

interface AvatarPreviewViewerProps {
  isOpen: boolean;
  onClose: () => void;
  imageUrl?: string | null;
  name?: string;
  actionLabel?: string;
  onAction?: () => void;
  isLoading?: boolean;
}

/** An avatar over the whole screen, with the button that starts changing it. */
export const AvatarPreviewViewer = ({
  imageUrl,
  name = '头像',
  actionLabel = '更换图片',
  isLoading = false,
  ...lightbox
}: AvatarPreviewViewerProps) => (
  <ImageLightbox
    {...lightbox}
    images={imageUrl ? [{ src: imageUrl, alt: name }] : []}
    actionLabel={actionLabel}
    isActionLoading={isLoading}
    testIdPrefix="avatar-preview"
    emptyState={
      <div className="flex flex-col items-center gap-4">
        <Avatar name={name} size="xl" className="size-32" />
        <p className="flex items-center gap-2 text-sm">
          <ImageIcon size={16} />
          暂无头像
        </p>
      </div>
    }
  />
);
