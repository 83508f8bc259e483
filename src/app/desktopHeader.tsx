import type { ReactNode } from 'react';
import { LogoutButton } from '#shell/layout/LogoutButton.tsx';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';

interface DesktopHeader {
  title: string;
  fallbackPath?: string;
  rightAction?: ReactNode;
}

/** What stands above a page on a desktop; nothing where the page has a header of its own. */
export function resolveDesktopHeader(pathname: string): DesktopHeader | undefined {
  const { title, fallbackPath, header } = resolveRouteMeta(pathname);
  if (header === 'none') return undefined;
  return {
    title,
    fallbackPath,
    rightAction: header === 'logout' ? <LogoutButton testId="desktop-header-logout" /> : undefined,
  };
}
