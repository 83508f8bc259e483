import { Image, Link, Share2 } from 'lucide-react';
import { resolveAssetUrl } from '#core/media/urls.ts';
import { copyTextToClipboard } from '#core/platform/clipboard.ts';
import { paths } from '#shell/navigation/paths.ts';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { ActionTile } from '#shell/ui/ActionTile.tsx';
import type { FeedPostView } from './feedViews.ts';

interface PostShareSheetProps {
  isOpen: boolean;
  post: FeedPostView;
  /** The page that the link opens the post on. */
  sharePath?: string;
  onClose: () => void;
  onToast: (text: string) => void;
}

export function PostShareSheet({ isOpen, post, sharePath = paths.moments, onClose, onToast }: PostShareSheetProps) {
  const [firstImage] = post.mediaUrls;

  const copyLink = async () => {
    try {
      await copyTextToClipboard(`${location.origin}${sharePath}?post=${encodeURIComponent(post.id)}`);
      onToast('链接已复制');
      onClose();
    } catch {
      onToast('复制失败，请稍后再试');
    }
  };

  const shareImage = async () => {
    if (!firstImage) return onToast('当前帖子没有图片可分享');
    const url = resolveAssetUrl(firstImage);
    try {
      if (typeof navigator.share === 'function') {
        await navigator.share({ title: '澜岫动态图片', text: post.content, url });
      } else {
        await copyTextToClipboard(url);
        onToast('图片链接已复制');
      }
      onClose();
    } catch {
      onToast('分享取消或暂不可用');
    }
  };

  return (
    <Dialog isOpen={isOpen} onClose={onClose}>
      <OverlayHeader title="分享动态" closeLabel="Close share sheet" onClose={onClose} />
      <div data-testid="moments-share-sheet" className="mt-3 grid grid-cols-2 gap-2">
        <ActionTile
          icon={Link}
          label="复制链接"
          data-testid="moments-share-copy-link"
          onClick={() => void copyLink()}
        />
        <ActionTile
          icon={firstImage ? Image : Share2}
          label={firstImage ? '分享图片' : '分享帖子'}
          data-testid="moments-share-image"
          onClick={() => void shareImage()}
        />
      </div>
    </Dialog>
  );
}
