import { ChevronRight } from 'lucide-react';
import { type ReactNode, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { Link } from 'react-router';
import { mergeClassNames } from '#core/lib/classNames.ts';

export const ADMIN_TOPBAR_SLOT_ID = 'admin-topbar-slot';

const findSlot = () => document.getElementById(ADMIN_TOPBAR_SLOT_ID);

function watchForSlot(onFound: () => void): () => void {
  const observer = new MutationObserver(() => {
    if (!findSlot()) return;
    observer.disconnect();
    onFound();
  });
  if (!findSlot()) observer.observe(document.body, { childList: true, subtree: true });
  return () => observer.disconnect();
}

/** The bar at the top of the layout; null while there is none. */
export const useAdminTopbarSlot = (): HTMLElement | null => useSyncExternalStore(watchForSlot, findSlot);

export interface AdminBreadcrumbItem {
  label: ReactNode;
  to?: string;
}

/** Shows in the layout's top bar, wherever in the page it stands. */
export function AdminBreadcrumb({ items, className }: { items: readonly AdminBreadcrumbItem[]; className?: string }) {
  const slot = useAdminTopbarSlot();
  if (!items.length) return null;
  const breadcrumb = (
    <nav aria-label="Breadcrumb" data-testid="admin-breadcrumb" className={mergeClassNames('min-w-0', className)}>
      <ol className="text-muted flex items-center gap-1.5 text-xs">
        {items.slice(0, -1).map(({ label, to }, index) => (
          <li key={index} className="flex min-w-0 items-center gap-1.5">
            {to ? (
              <Link to={to} className="hover:text-foreground truncate">
                {label}
              </Link>
            ) : (
              <span className="truncate">{label}</span>
            )}
            <ChevronRight className="text-faint size-3.5 shrink-0" />
          </li>
        ))}
        <li aria-current="page" className="text-foreground truncate">
          {items.at(-1)?.label}
        </li>
      </ol>
    </nav>
  );
  return slot ? createPortal(breadcrumb, slot) : breadcrumb;
}
