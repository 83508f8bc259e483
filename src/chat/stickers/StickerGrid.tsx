import type { DOMAttributes, ReactNode } from 'react';
import type { Sticker } from '#core/messages/types.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { GrowingRows } from '#shell/ui/GrowingRows.tsx';

interface StickerGridProps {
  stickers?: readonly Sticker[];
  isLoading: boolean;
  onChoose: (sticker: Sticker) => void;
  /** What else a press on a sticker does. */
  pressHandlers?: (sticker: Sticker) => DOMAttributes<HTMLElement>;
  /** Stands before the stickers. */
  firstCell?: ReactNode;
  emptyTitle: string;
  emptyHint: string;
  emptyAction: ReactNode;
}

export function StickerGrid({
  stickers = [],
  isLoading,
  onChoose,
  pressHandlers,
  firstCell,
  ...empty
}: StickerGridProps) {
  const cells = (
    <GrowingRows items={stickers}>
      {(sticker) => (
        <button
          key={sticker.id}
          type="button"
          data-testid={`sticker-item-${sticker.id}`}
          {...pressHandlers?.(sticker)}
          onClick={() => onChoose(sticker)}
          className="hover:bg-raised aspect-square rounded-lg p-1.5 select-none"
        >
          <CachedImage
            src={sticker.fileUrl}
            alt={sticker.description || '表情'}
            loading="lazy"
            draggable={false}
            className="size-full object-contain"
          />
        </button>
      )}
    </GrowingRows>
  );
  const placeholders = Array.from({ length: 8 }, (_, i) => (
    <span key={i} className="bg-raised animate-skeleton m-1.5 aspect-square rounded-lg" />
  ));
  const emptyState = (
    <EmptyState
      testId="sticker-picker-empty-state"
      title={empty.emptyTitle}
      hint={empty.emptyHint}
      action={empty.emptyAction}
      className={firstCell ? 'col-span-3 py-2' : 'col-span-4 py-2'}
    />
  );
  return (
    <div className="mt-2 grid h-55 auto-rows-min grid-cols-4 gap-1 overflow-y-auto overscroll-contain">
      {firstCell}
      {isLoading ? placeholders : stickers.length > 0 ? cells : emptyState}
    </div>
  );
}
