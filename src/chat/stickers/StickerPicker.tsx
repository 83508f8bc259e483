import { useQuery } from '@tanstack/react-query';
import { Store } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { Sticker, StickerPack } from '#core/messages/types.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { AnchoredPopover } from '#shell/overlays/AnchoredPopover.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FavoriteStickers } from './FavoriteStickers.tsx';
import { StickerGrid } from './StickerGrid.tsx';
import { favoriteStickersQuery, packStickersQuery, stickerPacksQuery } from './stickerQueries.ts';

interface StickerPickerProps {
  isOpen: boolean;
  onClose: () => void;
  /** The control that opened it. */
  anchorRect: DOMRect | null;
  onStickerSelect: (sticker: Sticker) => void;
  onOpenStore: () => void;
  'data-testid'?: string;
}

const FAVORITES = 'favorites';

interface PickerTabs {
  favorites: readonly Sticker[];
  packs: readonly StickerPack[];
  selectedTab: string | null;
}

/** The chosen tab as long as it is there, else the first one that holds something. */
function resolveStickerPickerTab({ favorites, packs, selectedTab }: PickerTabs): string {
  const isThere = selectedTab === FAVORITES || packs.some(({ packId }) => packId === selectedTab);
  if (selectedTab && isThere) return selectedTab;
  return favorites.length > 0 ? FAVORITES : (packs[0]?.packId ?? FAVORITES);
}

/** The user's stickers: the favourites, and a tab for each pack. */
export const StickerPicker = mountOnOpen(function StickerPicker({ onStickerSelect, ...props }: StickerPickerProps) {
  // Kept while the picker is closed, until a sticker is sent.
  const [selectedTab, setSelectedTab] = useState<string | null>(null);
  const choose = (sticker: Sticker, packId: string | null) => {
    trackEvent('sticker_sent', { stickerId: sticker.id, packId });
    onStickerSelect(sticker);
    props.onClose();
    setSelectedTab(null);
  };
  return (
    <AnchoredPopover
      isOpen={props.isOpen}
      onClose={props.onClose}
      anchorRect={props.anchorRect}
      widthPx={372}
      aria-label="表情"
      data-testid={props['data-testid']}
      mobileClassName="p-3"
      desktopClassName="p-3"
    >
      <StickerTabs
        selectedTab={selectedTab}
        onTabChange={setSelectedTab}
        onChoose={choose}
        onOpenStore={() => {
          props.onClose();
          props.onOpenStore();
        }}
      />
    </AnchoredPopover>
  );
});

interface StickerTabsProps {
  /** Null for the first one that holds something. */
  selectedTab: string | null;
  onTabChange: (tab: string) => void;
  onChoose: (sticker: Sticker, packId: string | null) => void;
  onOpenStore: () => void;
}

function StickerTabs({ selectedTab, onTabChange, onChoose, onOpenStore }: StickerTabsProps) {
  useEffect(() => trackEvent('sticker_picker_opened'), []);
  const favorites = useQuery(favoriteStickersQuery);
  const { data: packs = [], isPending } = useQuery(stickerPacksQuery);
  const firstPackId = packs[0]?.packId;
  const activeTab = resolveStickerPickerTab({ favorites: favorites.data ?? [], packs, selectedTab });

  const tab = (id: string, name: ReactNode) => (
    <button
      key={id}
      type="button"
      aria-pressed={activeTab === id}
      data-testid={`sticker-tab-${id}`}
      onClick={() => onTabChange(id)}
      className={mergeClassNames(
        'text-2sm h-9 shrink-0 rounded-lg px-3',
        activeTab === id ? 'bg-raised font-medium' : 'text-muted hover:text-foreground',
      )}
    >
      {name}
    </button>
  );
  const storeAction = <EmptyAction onClick={onOpenStore}>去表情商店</EmptyAction>;
  return (
    <>
      <div className="flex items-center gap-1">
        <div className="flex min-w-0 flex-1 gap-1 overflow-x-auto">
          {tab(FAVORITES, '收藏')}
          {packs.map(({ packId, name }) => tab(packId, name))}
        </div>
        <Button
          variant="ghost"
          size="icon"
          title="表情商店"
          aria-label="表情商店"
          data-testid="sticker-tab-store"
          onClick={onOpenStore}
        >
          <Store className="size-5" />
        </Button>
      </div>
      {activeTab === FAVORITES ? (
        <FavoriteStickers
          stickers={favorites.data}
          isLoading={favorites.isPending || isPending}
          onChoose={(sticker) => onChoose(sticker, null)}
          emptyAction={
            firstPackId ? <EmptyAction onClick={() => onTabChange(firstPackId)}>查看表情包</EmptyAction> : storeAction
          }
        />
      ) : (
        <PackStickers
          key={activeTab}
          packId={activeTab}
          onChoose={(sticker) => onChoose(sticker, activeTab)}
          emptyAction={storeAction}
        />
      )}
    </>
  );
}

const EmptyAction = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <Button variant="outline" size="sm" data-testid="sticker-picker-empty-action" onClick={onClick}>
    {children}
  </Button>
);

interface PackStickersProps {
  packId: string;
  onChoose: (sticker: Sticker) => void;
  emptyAction: ReactNode;
}

function PackStickers({ packId, onChoose, emptyAction }: PackStickersProps) {
  const { data, isPending } = useQuery(packStickersQuery(packId));
  return (
    <StickerGrid
      stickers={data}
      isLoading={isPending}
      onChoose={onChoose}
      emptyTitle="这个表情包暂时没有内容"
      emptyHint="可以先切换其他表情包，或去商店添加新的表情包。"
      emptyAction={emptyAction}
    />
  );
}
