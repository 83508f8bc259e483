import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { NavLink, useLocation } from 'react-router';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { BrandLogo } from '#shell/ui/BrandLogo.tsx';
import { adminPaths } from '../adminPaths.ts';
import { type AdminNavLink, type AdminNavSection, useOpenSections } from './navSections.ts';

export const navRowClasses =
  'text-2sm text-muted hover:bg-raised hover:text-foreground flex min-h-8 w-full items-center gap-2.5 rounded-md px-2.5 -outline-offset-2 transition-colors pointer-coarse:min-h-10';

export function AdminBrand() {
  const { admin } = useI18n();
  return (
    <span className="flex min-w-0 items-center gap-2.5 text-sm font-semibold">
      <BrandLogo alt="" className="size-6" />
      <span className="truncate">Vesk {admin.title}</span>
    </span>
  );
}

interface AdminNavProps {
  sections: readonly AdminNavSection[];
  openAtFirst: 'all' | 'first';
  testId: string;
  testIdPrefix: string;
  /** Stands at the end of a link's row. */
  renderAside?: (link: AdminNavLink) => ReactNode;
  onNavigate?: () => void;
}

/** The sections with their links, in the sidebar and in the phone's drawer. */
export function AdminNav({ sections, openAtFirst, testId, testIdPrefix, renderAside, onNavigate }: AdminNavProps) {
  const { admin } = useI18n();
  const { isOpen, toggle } = useOpenSections(sections, openAtFirst);
  const nav = useRef<HTMLElement>(null);
  const { pathname } = useLocation();
  // The list is longer than the window, and a link from elsewhere may lead to its far end.
  useEffect(() => {
    const current = nav.current?.querySelector('[aria-current=page]');
    current?.scrollIntoView({ block: 'nearest' });
  }, [pathname]);
  return (
    <nav
      ref={nav}
      aria-label={admin.title}
      data-testid={testId}
      className="flex-1 scroll-py-8 space-y-3 overflow-y-auto px-2.5 pb-4"
    >
      {sections.map(({ key, title, links }) => (
        <div key={key} data-testid={`${testIdPrefix}-section-${key}`}>
          <button
            type="button"
            aria-expanded={isOpen(key)}
            data-testid={`${testIdPrefix}-section-toggle-${key}`}
            onClick={() => toggle(key)}
            className="text-2xs text-muted hover:text-foreground flex min-h-7 w-full items-center justify-between rounded-md px-2.5 font-medium -outline-offset-2 pointer-coarse:min-h-9"
          >
            {title}
            <ChevronDown className={mergeClassNames('size-3.5 transition-transform', !isOpen(key) && '-rotate-90')} />
          </button>
          {isOpen(key) &&
            links.map((link) => (
              <div key={link.key} className="group/link relative">
                <NavLink
                  to={link.to}
                  end={link.to === adminPaths.dashboard}
                  data-testid={`${testIdPrefix}-link-${link.key}`}
                  onClick={onNavigate}
                  className={({ isActive }) =>
                    mergeClassNames(
                      navRowClasses,
                      'pr-8',
                      isActive && 'bg-accent-soft text-accent hover:bg-accent-soft hover:text-accent font-medium',
                    )
                  }
                >
                  <link.icon className="size-4 shrink-0" />
                  <span className="truncate">{link.name}</span>
                </NavLink>
                {renderAside?.(link)}
              </div>
            ))}
        </div>
      ))}
    </nav>
  );
}
