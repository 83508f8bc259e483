import { useLayoutEffect, useRef, type ReactNode } from 'react';
import { useLocation } from 'react-router';
import { desktopMediaQuery, LayoutModeProvider, useMediaQuery } from '#shell/navigation/layoutMode.tsx';
import { DebugPanelHost } from './DebugPanelHost.tsx';
import { DesktopPageHeader } from './DesktopPageHeader.tsx';
import { DesktopSidebar } from './DesktopSidebar.tsx';
import { MobileTabBar } from './MobileTabBar.tsx';
import { NetworkStatusBanner } from './NetworkStatusBanner.tsx';
import { useSidebarWidth } from './useSidebarWidth.ts';

interface AppLayoutProps {
  children: ReactNode;
  /** Shows a header above the page on a desktop. */
  desktopTitle?: string;
  onDesktopBack?: () => void;
  desktopRightAction?: ReactNode;
  /** The staff's debug tools; rendered only where they are switched on. */
  debugPanel?: ReactNode;
}

/** The frame of every signed-in screen outside the console. */
export function AppLayout(props: AppLayoutProps) {
  const { children, desktopTitle, onDesktopBack, desktopRightAction, debugPanel } = props;
  const isDesktop = useMediaQuery(desktopMediaQuery);
  const { pathname } = useLocation();
  const content = useRef<HTMLElement>(null);
  // On a desktop all pages scroll in the one box. On a phone this would only force a layout.
  useLayoutEffect(() => {
    if (content.current && window.matchMedia(desktopMediaQuery).matches) content.current.scrollTop = 0;
  }, [pathname]);
  return (
    <LayoutModeProvider mode={isDesktop ? 'desktop' : 'mobile'}>
      <div className="flex h-dvh overflow-hidden">
        {isDesktop && <ResizableSidebar />}
        <div className="flex min-w-0 flex-1">
          <div className="flex min-w-0 flex-1 flex-col">
            <NetworkStatusBanner />
            {desktopTitle && (
              <DesktopPageHeader title={desktopTitle} onBack={onDesktopBack} rightAction={desktopRightAction} />
            )}
            <main
              ref={content}
              data-testid="app-shell-content"
              className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto"
            >
              {children}
            </main>
            <MobileTabBar />
          </div>
          <DebugPanelHost panel={debugPanel} />
        </div>
      </div>
    </LayoutModeProvider>
  );
}

function ResizableSidebar() {
  const { width, startDrag } = useSidebarWidth();
  return (
    <>
      <DesktopSidebar width={width} />
      {/* Only its line is seen: the rest lies over the page's edge. */}
      <div
        onPointerDown={startDrag}
        className="relative z-10 -mr-0.75 w-1 shrink-0 cursor-col-resize touch-none border-l"
      />
    </>
  );
}
