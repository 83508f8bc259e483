import { ChevronLeft, X } from 'lucide-react';
import { messageOf } from '#core/lib/messageOf.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useStartTemplate } from '#social/market/useStartTemplate.ts';
import type { AdoptCharacter } from './adoptQueries.ts';

interface AdoptTemplateDetailProps {
  template: AdoptCharacter;
  onBack: () => void;
  onClose: () => void;
}

export function AdoptTemplateDetail({ template, onBack, onClose }: AdoptTemplateDetailProps) {
  const { id, name, avatarUrl, illustrationUrl, bio } = template;
  const adopt = useStartTemplate({ onStarted: onClose });
  const isStarting = adopt.isStarting(id);
  return (
    <>
      <header className="flex shrink-0 justify-between border-b px-2 pt-(--page-safe-top) pb-1 md:p-3">
        {/* The card that had the focus is gone. */}
        <Button autoFocus variant="ghost" size="icon" aria-label="返回" onClick={onBack}>
          <ChevronLeft size={24} />
        </Button>
        <Button variant="ghost" size="icon" aria-label="关闭" onClick={onClose}>
          <X size={20} />
        </Button>
      </header>
      <div tabIndex={0} className="min-h-0 flex-1 overflow-y-auto -outline-offset-2">
        <div className="mx-auto md:max-w-sm md:pt-6">
          <div className="bg-accent-soft relative grid aspect-4/3 place-items-center overflow-hidden md:rounded-2xl">
            {illustrationUrl ? (
              <CachedImage src={illustrationUrl} alt="" className="absolute inset-0 size-full object-cover" />
            ) : (
              <Avatar src={avatarUrl} name={name} size="xl" />
            )}
          </div>
          <div className="flex flex-col gap-4 p-5 md:px-0">
            <div className="flex items-center justify-between gap-3">
              <div className="min-w-0">
                <h2 className="truncate text-2xl">{name}</h2>
                {/* A template doesn't say its gender. */}
                <p className="text-muted text-xs">未知</p>
              </div>
              <Avatar src={avatarUrl} name={name} size="lg" />
            </div>
            {bio && <p className="text-md wrap-anywhere">{bio}</p>}
          </div>
        </div>
      </div>
      <footer className="shrink-0 border-t px-5 pt-4 pb-[calc(var(--safe-bottom)+16px)]">
        <div className="mx-auto flex flex-col gap-3 md:max-w-sm">
          {adopt.isError && (
            <FormError data-testid="adopt-error">{messageOf(adopt.error, '领养失败，请稍后重试')}</FormError>
          )}
          <Button data-testid="adopt-template-btn" disabled={isStarting} onClick={() => adopt.mutate(id)}>
            {isStarting && <Spinner size={18} />}
            {isStarting ? '正在创建对话...' : '领养这个角色'}
          </Button>
        </div>
      </footer>
    </>
  );
}
