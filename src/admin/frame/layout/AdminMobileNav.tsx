import { X } from 'lucide-react';
import { useRef } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useOverlay } from '#shell/overlays/useOverlay.ts';
import { AdminButton } from '../widgets/AdminButton.tsx';
import { AdminBrand, AdminNav } from './AdminNav.tsx';
import { AdminNavFooter } from './AdminNavFooter.tsx';
import type { AdminNavSection } from './navSections.ts';

interface AdminMobileNavProps {
  sections: readonly AdminNavSection[];
  isOpen: boolean;
  onClose: () => void;
}

export function AdminMobileNav({ sections, isOpen, onClose }: AdminMobileNavProps) {
  const { admin } = useI18n();
  const root = useRef<HTMLDivElement>(null);
  useOverlay(root, { isOpen, isModal: true, onBack: onClose, onKeyDown: ({ key }) => key === 'Escape' && onClose() });
  return (
    <div ref={root}>
      <div
        inert={!isOpen}
        className={mergeClassNames('fixed inset-0 z-40', !isOpen && 'invisible transition-[visibility] duration-300')}
      >
        <button
          type="button"
          aria-label={admin.close}
          onClick={onClose}
          className={mergeClassNames('ui-overlay-backdrop absolute inset-0 transition-opacity', !isOpen && 'opacity-0')}
        />
        <div
          role="dialog"
          aria-label={admin.title}
          tabIndex={-1}
          data-testid="admin-mobile-drawer"
          className={mergeClassNames(
            'bg-page relative flex h-full w-64 max-w-[85vw] flex-col pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] shadow-lg transition-transform duration-300 outline-none',
            !isOpen && '-translate-x-full',
          )}
        >
          <div className="flex h-14 shrink-0 items-center justify-between pr-2.5 pl-5">
            <AdminBrand />
            <AdminButton
              variant="ghost"
              size="icon"
              aria-label={admin.close}
              data-testid="admin-mobile-close"
              onClick={onClose}
            >
              <X />
            </AdminButton>
          </div>
          <AdminNav
            sections={sections}
            openAtFirst="first"
            testId="admin-mobile-drawer-nav"
            testIdPrefix="admin-mobile-nav"
            onNavigate={onClose}
          />
          <AdminNavFooter testIdPrefix="admin-mobile" onNavigate={onClose} />
        </div>
      </div>
    </div>
  );
}
