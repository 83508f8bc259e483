import { ChevronRight, ImageIcon } from 'lucide-react';
import { CachedImage } from '#shell/ui/CachedImage.tsx';

interface AgentEditImageCardProps {
  displayName: string;
  avatarUrl: string | null;
  coverUrl: string | null;
  backgroundImageUrl: string | null;
  isSaving: boolean;
  onClick: () => void;
}

export function AgentEditImageCard({ displayName, avatarUrl, isSaving, onClick, ...props }: AgentEditImageCardProps) {
  const backdrop = props.backgroundImageUrl ?? props.coverUrl ?? avatarUrl;
  return (
    <div className="bg-raised relative grid aspect-16/7 w-full place-items-center overflow-hidden rounded-2xl has-disabled:opacity-50">
      {backdrop ? (
        <CachedImage src={backdrop} alt="" className="absolute inset-0 size-full object-cover" />
      ) : (
        <ImageIcon size={32} strokeWidth={1.5} className="text-faint" />
      )}
      <span className="absolute inset-x-0 bottom-0 flex items-center gap-3 bg-linear-to-t from-black/75 to-transparent p-4 pt-10 text-white">
        <span className="grid size-14 shrink-0 place-items-center overflow-hidden rounded-xl bg-black/35">
          {avatarUrl ? <CachedImage src={avatarUrl} alt="" className="size-14 object-cover" /> : <ImageIcon />}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block truncate text-base font-semibold">{displayName}</span>
          <span className="flex items-center gap-1 text-xs">
            <ImageIcon size={14} />
            图片素材
          </span>
        </span>
        <span className="grid size-10 shrink-0 place-items-center rounded-full bg-black/35">
          <ChevronRight size={20} />
        </span>
      </span>
      <button
        type="button"
        data-testid="agent-edit-image-card"
        aria-label="编辑图片素材"
        disabled={isSaving}
        onClick={onClick}
        className="absolute inset-0 rounded-2xl -outline-offset-2"
      />
    </div>
  );
}
