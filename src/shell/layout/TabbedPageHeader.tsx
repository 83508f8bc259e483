import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { type Tab, UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';

interface TabbedPageHeaderProps<Id extends string> {
  title: ReactNode;
  titleTestId?: string;
  hideTitleOnMobile?: boolean;
  leftAction?: ReactNode;
  tabs?: readonly Tab<Id>[];
  activeTab?: Id;
  onSelect?: (id: Id) => void;
  tabsTestId?: string;
  tabTestIdPrefix?: string;
  /** In place of the margins that the tabs have otherwise. */
  tabsClassName?: string;
  /** Stands beside the tabs. */
  rightAction?: ReactNode;
}

/** The header of a page with a title and tabs; it stays at the top. */
export function TabbedPageHeader<Id extends string>(props: TabbedPageHeaderProps<Id>) {
  const { title, leftAction, tabs = [], activeTab, onSelect } = props;
  const hasTitle = useIsDesktop() || !props.hideTitleOnMobile;
  const hasTitleRow = hasTitle || Boolean(leftAction);
  return (
    <header className="page-chrome sticky top-0 z-10 shrink-0">
      {hasTitleRow && (
        <div className="max-md:pt-(--page-safe-top)">
          <div className="relative flex min-h-11 items-center gap-2 px-4 md:min-h-14 md:px-6">
            {leftAction}
            {hasTitle && (
              <h1
                data-testid={props.titleTestId}
                className="truncate text-base max-md:absolute max-md:inset-x-14 max-md:text-center md:text-lg"
              >
                {title}
              </h1>
            )}
          </div>
        </div>
      )}
      {activeTab !== undefined && onSelect && tabs.length > 0 && (
        <UnderlineTabBar
          tabs={tabs}
          activeTab={activeTab}
          onSelect={onSelect}
          dataTestId={props.tabsTestId}
          tabTestIdPrefix={props.tabTestIdPrefix}
          rightSlot={props.rightAction}
          // The header has a line of its own.
          className={mergeClassNames(
            'border-0',
            props.tabsClassName ?? (hasTitleRow ? 'px-4 md:px-6' : 'box-content px-4 pt-(--page-safe-top) md:px-6'),
          )}
        />
      )}
    </header>
  );
}
