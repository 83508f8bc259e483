import { useLayoutEffect, useRef, type ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';

export interface Tab<Id extends string = string> {
  id: Id;
  label: ReactNode;
  /** Stands after the label unless it is 0 or empty. */
  badge?: number | string;
  disabled?: boolean;
}

interface UnderlineTabBarProps<Id extends string> {
  tabs: readonly Tab<Id>[];
  activeTab: Id;
  onSelect: (id: Id) => void;
  dataTestId?: string;
  /** Each tab's test id is this, a hyphen and its id. */
  tabTestIdPrefix?: string;
  /** @reserved */
  desktopVisibility?: 'show' | 'hide';
  className?: string;
  rightSlot?: ReactNode;
}

/** Text tabs in a row; a line under the active one moves along. */
export function UnderlineTabBar<Id extends string>(props: UnderlineTabBarProps<Id>) {
  const { tabs, activeTab, onSelect, dataTestId, tabTestIdPrefix, desktopVisibility, className, rightSlot } = props;
  const isDesktop = useIsDesktop();
  const underline = useMovingUnderline(activeTab);
  if (isDesktop && desktopVisibility === 'hide') return null;
  return (
    <div data-testid={dataTestId} className={mergeClassNames('flex min-h-11 items-end border-b', className)}>
      <div role="tablist" className="relative flex min-w-0 flex-1 gap-6 self-stretch">
        {tabs.map(({ id, label, badge, disabled }) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === activeTab}
            disabled={disabled}
            data-testid={tabTestIdPrefix && `${tabTestIdPrefix}-${id}`}
            onClick={() => onSelect(id)}
            className="text-muted hover:text-foreground aria-selected:text-foreground text-md relative flex items-end gap-1.5 pt-2 pb-2.5 whitespace-nowrap transition-colors disabled:opacity-50 aria-selected:font-semibold"
          >
            {label}
            {Boolean(badge) && (
              <span className="bg-raised text-muted text-2xs rounded-full px-1.5 font-medium tabular-nums">
                {badge}
              </span>
            )}
            {id === activeTab && (
              <span
                ref={underline}
                className="bg-foreground ease-glide absolute inset-x-1 bottom-0 h-0.5 origin-left rounded-full transition-[translate,scale] duration-240"
              />
            )}
          </button>
        ))}
      </div>
      {rightSlot}
    </div>
  );
}

/** Each tab draws its own line; the new one starts from where the last one stood. */
function useMovingUnderline(activeTab: string) {
  const underline = useRef<HTMLSpanElement>(null);
  const before = useRef<{ left: number; width: number }>(undefined);
  useLayoutEffect(() => {
    const line = underline.current;
    const tab = line?.parentElement;
    if (!line || !tab) return;
    const from = before.current;
    const now = { left: tab.offsetLeft, width: line.offsetWidth };
    before.current = now;
    if (!from?.width || !now.width) return;
    line.style.cssText = `transition: none; translate: ${from.left - now.left}px; scale: ${from.width / now.width} 1`;
    line.getBoundingClientRect();
    line.style.cssText = '';
  }, [activeTab]);
  return underline;
}
