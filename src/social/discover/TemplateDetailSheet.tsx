import { ChevronLeft, MessageCircle } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { messageOf } from '#core/lib/messageOf.ts';
import { IdentityStore } from '#core/session/identityStore.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { CenterModal } from '#shell/overlays/CenterModal.tsx';
import { SidePanel } from '#shell/overlays/SidePanel.tsx';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useStartTemplate } from '#social/market/useStartTemplate.ts';
import type { DiscoverTemplateCard } from './discoverCards.ts';

const MAX_TAGS = 6;

interface TemplateDetailSheetProps {
  isOpen: boolean;
  template: DiscoverTemplateCard | undefined;
  onClose: () => void;
}

/** Introduces a character, and starts a chat with one made from it. */
export function TemplateDetailSheet({ isOpen, template, onClose }: TemplateDetailSheetProps) {
  const isDesktop = useIsDesktop();
  const navigate = useNavigate();
  const start = useStartTemplate({ onStarted: onClose });
  const shown = isOpen ? template : undefined;
  const characterId = shown?.id;

  const forgetFailure = useEffectEvent(() => start.isError && start.reset());
  useEffect(() => {
    forgetFailure();
    if (characterId) trackEvent('character_detail_viewed', { characterId, source: 'discover' });
  }, [characterId]);

  const startChat = (templateId: string) => {
    trackEvent('character_detail_chat_clicked', { characterId });
    if (IdentityStore.getState().identity.kind !== 'guest') return start.mutate(templateId);
    onClose();
    void navigate(paths.login);
  };
  const hasFailed = start.isError && start.variables === characterId;

  const content = shown && (
    <>
      <div data-testid="template-detail" tabIndex={0} className="min-h-0 flex-1 overflow-y-auto -outline-offset-2">
        <Cover template={shown} onBack={isDesktop ? undefined : onClose} />
        <div className="flex flex-col gap-4 p-5">
          <TemplateDetailSummary template={shown} />
          {hasFailed && (
            <FormError data-testid="template-detail-error">
              {messageOf(start.error, '创建角色失败，请稍后再试')}
            </FormError>
          )}
        </div>
      </div>
      <footer className="px-5 pb-[calc(var(--safe-bottom)+20px)]">
        <Button
          data-testid="template-detail-chat-btn"
          disabled={start.isStarting(shown.id)}
          onClick={() => startChat(shown.id)}
          className="w-full"
        >
          {start.isStarting(shown.id) ? <Spinner size={18} /> : <MessageCircle size={18} />}
          开始聊天
        </Button>
      </footer>
    </>
  );

  const overlay = {
    isOpen: Boolean(shown),
    onClose,
    onPageKeyDown: ({ key }: KeyboardEvent) => key === 'Escape' && onClose(),
  };
  return isDesktop ? (
    <CenterModal {...overlay} className="flex max-h-[80dvh] w-112 flex-col overflow-hidden">
      {content}
    </CenterModal>
  ) : (
    <SidePanel {...overlay} className="bg-page flex w-full flex-col border-0">
      {content}
    </SidePanel>
  );
}

function Cover({ template, onBack }: { template: DiscoverTemplateCard; onBack?: () => void }) {
  const { coverUrl, avatarUrl, displayName } = template;
  const image = coverUrl ?? avatarUrl;
  return (
    <div className="bg-accent-soft relative grid aspect-3/2 max-h-[50dvh] w-full place-items-center">
      {image ? (
        <CachedImage src={image} alt={displayName} className="absolute inset-0 size-full object-cover" />
      ) : (
        <Avatar name={displayName} className="size-24" />
      )}
      {onBack && (
        <div className="absolute inset-0 bg-linear-to-b from-black/30 via-transparent to-black/20 px-4 pt-(--page-safe-top)">
          <button
            type="button"
            aria-label="返回"
            data-testid="template-detail-back"
            onClick={onBack}
            className="grid size-10 place-items-center rounded-full bg-black/35 text-white"
          >
            <ChevronLeft size={24} />
          </button>
        </div>
      )}
    </div>
  );
}

function TemplateDetailSummary({ template }: { template: DiscoverTemplateCard }) {
  const { displayName, avatarUrl, isOfficial, interestTags } = template;
  const { tagline } = template._template;
  return (
    <>
      <div className="flex items-center gap-3">
        <Avatar src={avatarUrl} name={displayName} size="md" />
        <div className="min-w-0">
          <h2 className="truncate text-lg">{displayName}</h2>
          <p className="text-muted text-xs">{isOfficial ? '官方角色' : '公开角色'}</p>
        </div>
      </div>
      {tagline && <p className="text-md wrap-anywhere">{tagline}</p>}
      {interestTags.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {interestTags.slice(0, MAX_TAGS).map((tag, index) => (
            <li key={index} className="bg-raised text-muted truncate rounded-full px-2.5 py-1 text-xs">
              {tag}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
