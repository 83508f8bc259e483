import { useMutation } from '@tanstack/react-query';
import { ArrowUpToLine, Plus, Trash2 } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { messageOf } from '#core/lib/messageOf.ts';
import type { Sticker } from '#core/messages/types.ts';
import { showToast } from '#core/status/toasts.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { MenuItem, PopoverMenu } from '#shell/overlays/PopoverMenu.tsx';
import { FileInput } from '#shell/ui/FileInput.tsx';
import { useLongPress } from '#shell/ui/useLongPress.ts';
import { StickerGrid } from './StickerGrid.tsx';
import { moveStickerToFrontMutation, removeStickerMutation, uploadStickersMutation } from './stickerQueries.ts';

interface FavoriteStickersProps {
  stickers?: readonly Sticker[];
  isLoading: boolean;
  onChoose: (sticker: Sticker) => void;
  emptyAction: ReactNode;
}

interface Menu {
  isOpen: boolean;
  stickerId: string;
  place: { left: number; top: number };
}

/** The stickers that the user has collected; pictures of one's own are added here. A held one can be moved or removed. */
export function FavoriteStickers({ stickers, isLoading, onChoose, emptyAction }: FavoriteStickersProps) {
  const { chat } = useI18n();
  const chooser = useRef<HTMLInputElement>(null);
  const [menu, setMenu] = useState<Menu | null>(null);
  const upload = useMutation(uploadStickersMutation);
  const moveToFront = useMutation(moveStickerToFrontMutation);
  const remove = useMutation(removeStickerMutation);

  const pressed = useRef('');
  const openMenu = (stickerId: string, { clientX, clientY }: { clientX: number; clientY: number }) =>
    setMenu({
      isOpen: true,
      stickerId,
      // Inside the viewport, and not under the finger.
      place: { left: Math.min(clientX, window.innerWidth - 140), top: Math.max(8, clientY - 80) },
    });
  const startLongPress = useLongPress((_, press) => openMenu(pressed.current, press));
  const closeMenu = () => setMenu((open) => open && { ...open, isOpen: false });
  const choice = (run: (stickerId: string) => void) => () => {
    if (menu) run(menu.stickerId);
    closeMenu();
  };

  return (
    <>
      <StickerGrid
        stickers={stickers}
        isLoading={isLoading}
        onChoose={onChoose}
        pressHandlers={({ id }) => ({
          onPointerDown(press) {
            pressed.current = id;
            startLongPress(press);
          },
          onContextMenu(event) {
            event.preventDefault();
            openMenu(id, event);
          },
        })}
        firstCell={
          <button
            type="button"
            data-testid="sticker-upload-btn"
            aria-label="上传表情"
            disabled={upload.isPending}
            onClick={() => chooser.current?.click()}
            className="text-muted hover:text-foreground border-faint text-2xs m-1.5 grid aspect-square place-items-center rounded-lg border border-dashed"
          >
            {upload.isPending ? '上传中' : <Plus className="size-5" />}
          </button>
        }
        emptyTitle="还没有收藏表情"
        emptyHint="长按聊天中的图片可以收藏为表情，或点击上方 + 上传。"
        emptyAction={emptyAction}
      />
      <FileInput
        ref={chooser}
        accept="image/*"
        multiple
        onFiles={(files) =>
          upload.mutate(files, { onError: (error) => showToast('error', messageOf(error, chat.image_upload_failed)) })
        }
      />
      <PopoverMenu isOpen={menu?.isOpen ?? false} onClose={closeMenu} label="表情" place={menu?.place ?? { top: 0 }}>
        <MenuItem
          icon={ArrowUpToLine}
          label="移到最前"
          testId="sticker-ctx-move-front"
          onClick={choice(moveToFront.mutate)}
        />
        <MenuItem
          icon={Trash2}
          label="删除"
          isDestructive
          testId="sticker-ctx-delete"
          onClick={choice(remove.mutate)}
        />
      </PopoverMenu>
    </>
  );
}
