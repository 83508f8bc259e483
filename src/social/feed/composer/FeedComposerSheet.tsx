import { useRef, useState } from 'react';
import { useLocation } from 'react-router';
import type { FeedVisibility } from '#core/api/feed.ts';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';
import { ResponsiveFullscreenSheet } from '#shell/overlays/ResponsiveFullscreenSheet.tsx';
import { lazyComponent } from '#shell/ui/lazyComponent.tsx';
import type { FeedComposerHandle } from './FeedComposer.tsx';

const FeedComposer = lazyComponent(() => import('./FeedComposer.tsx').then((m) => m.FeedComposer));

interface FeedComposerSheetProps {
  isOpen: boolean;
  onClose: () => void;
  defaultVisibility?: FeedVisibility;
}

export function FeedComposerSheet({ isOpen, onClose, defaultVisibility }: FeedComposerSheetProps) {
  const composer = useRef<FeedComposerHandle>(null);
  const hasTabBar = resolveRouteMeta(useLocation().pathname).kind === 'primary';
  // Also a sheet that is opened again while it still fades out starts afresh.
  const [opening, setOpening] = useState({ isOpen, key: 0 });
  if (opening.isOpen !== isOpen) setOpening({ isOpen, key: opening.key + 1 });
  return (
    <ResponsiveFullscreenSheet
      isOpen={isOpen}
      onClose={onClose}
      onBack={() => (composer.current?.goBack ?? onClose)()}
      aria-label="发布动态"
      mobileAvoidTabBar={hasTabBar}
      desktopClassName="h-120 w-full max-w-lg"
    >
      <FeedComposer key={opening.key} ref={composer} onClose={onClose} defaultVisibility={defaultVisibility} />
    </ResponsiveFullscreenSheet>
  );
}
