import { useMutation, useQuery } from '@tanstack/react-query';
import { Check, Plus, X } from 'lucide-react';
import type { StickerPack } from '#core/messages/types.ts';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { addPackMutation, removePackMutation, stickerPacksQuery, stickerStoreQuery } from './stickerQueries.ts';

interface StickerStoreDialogProps {
  isOpen: boolean;
  onClose: () => void;
}

/** The public sticker packs, to be added to the user's own. */
export const StickerStoreDialog = ({ isOpen, onClose }: StickerStoreDialogProps) => (
  <ResponsiveDialog
    isOpen={isOpen}
    onClose={onClose}
    mobileClassName="max-h-[72dvh] p-4"
    desktopClassName="max-w-lg p-5"
  >
    <div className="flex items-center justify-between">
      <h2 data-testid="sticker-store-title" className="text-lg">
        表情商店
      </h2>
      <Button variant="ghost" size="icon" aria-label="关闭" data-testid="sticker-store-close" onClick={onClose}>
        <X className="size-5" />
      </Button>
    </div>
    <PackList />
  </ResponsiveDialog>
);

function PackList() {
  const store = useQuery(stickerStoreQuery);
  const { data: ownPacks = [] } = useQuery(stickerPacksQuery);
  const add = useMutation(addPackMutation);
  const remove = useMutation(removePackMutation);
  return (
    <QueryState
      query={store}
      loading={<p className="text-muted py-10 text-center text-sm">加载中...</p>}
      isEmpty={(packs) => packs.length === 0}
      empty={<p className="text-muted py-10 text-center text-sm">暂无公开表情包</p>}
    >
      {(packs) => (
        <ul className="mt-2 max-h-[60dvh] divide-y overflow-y-auto">
          {packs.map((pack) => (
            <StickerStorePackRow
              key={pack.packId}
              pack={pack}
              isAdded={ownPacks.some(({ packId }) => packId === pack.packId)}
              isLoading={add.isPending || remove.isPending}
              onAdd={add.mutate}
              onRemove={remove.mutate}
            />
          ))}
        </ul>
      )}
    </QueryState>
  );
}

interface StickerStorePackRowProps {
  pack: StickerPack;
  isAdded: boolean;
  isLoading: boolean;
  onAdd: (packId: string) => void;
  onRemove: (packId: string) => void;
}

function StickerStorePackRow({ pack, isAdded, isLoading, onAdd, onRemove }: StickerStorePackRowProps) {
  const { packId, name, description, coverUrl, isOfficial } = pack;
  return (
    <li data-testid={`sticker-store-pack-${packId}`} className="flex items-center gap-3 py-3">
      <span className="bg-raised grid size-12 shrink-0 place-items-center rounded-lg text-xl">
        {coverUrl ? <CachedImage src={coverUrl} alt="" className="size-10 object-contain" /> : '📦'}
      </span>
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2">
          <span className="text-md truncate font-medium">{name}</span>
          {isOfficial && <span className="tag tag-info tag-soft tag-sm shrink-0">官方</span>}
        </p>
        {description && <p className="text-2sm text-muted truncate">{description}</p>}
      </div>
      <Button
        variant={isAdded ? 'secondary' : 'default'}
        size="sm"
        disabled={isLoading}
        data-testid={`sticker-store-${isAdded ? 'remove' : 'add'}-${packId}`}
        onClick={() => (isAdded ? onRemove : onAdd)(packId)}
      >
        {isAdded ? <Check className="size-4" /> : <Plus className="size-4" />}
        {isAdded ? '已添加' : '添加'}
      </Button>
    </li>
  );
}
