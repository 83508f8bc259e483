import { SquarePen } from 'lucide-react';
import { useEffect, useState } from 'react';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FeedComposerSheet } from '#social/feed/composer/FeedComposerSheet.tsx';
import { MomentsList } from './MomentsList.tsx';

/** What the user's friends have posted. */
export function MomentsPage() {
  const isDesktop = useIsDesktop();
  const [isComposing, setIsComposing] = useState(false);
  useEffect(() => trackEvent('moments_page_viewed'), []);

  const compose = () => {
    trackEvent('moments_composer_opened');
    setIsComposing(true);
  };

  return (
    <StackPage
      title="朋友圈"
      headerTestId="moments-header-title"
      backButtonTestId="moments-btn-back"
      headerRight={<MomentsComposeButton onClick={compose} />}
      contentTestId="moments-page"
      containerClassName="px-3"
      contentClassName="gap-3 py-3 md:py-4"
    >
      {isDesktop && (
        <div data-testid="moments-desktop-actions" className="flex justify-end">
          <MomentsComposeButton onClick={compose} />
        </div>
      )}
      <MomentsList />
      <FeedComposerSheet isOpen={isComposing} onClose={() => setIsComposing(false)} defaultVisibility="circle" />
    </StackPage>
  );
}

function MomentsComposeButton({ onClick }: { onClick: () => void }) {
  const props = { 'aria-label': '发朋友圈', 'data-testid': 'moments-compose-btn', onClick };
  return useIsDesktop() ? (
    <Button {...props} size="sm">
      <SquarePen size={16} />
      发朋友圈
    </Button>
  ) : (
    <Button {...props} variant="ghost" size="icon" className="text-foreground -mr-2">
      <SquarePen size={20} />
    </Button>
  );
}
