import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Switch } from './Switch.tsx';

interface RowContent {
  icon?: ReactNode;
  title: ReactNode;
  subtitle?: ReactNode;
  /** A short value before the end of the row. */
  meta?: ReactNode;
  /** The end of the row; a row that can be clicked has a chevron there unless this says otherwise. */
  trailing?: ReactNode;
  danger?: boolean;
  disabled?: boolean;
  className?: string;
  /** Of the box around title and subtitle. */
  textClassName?: string;
  titleClassName?: string;
  subtitleClassName?: string;
}

interface ListRowProps extends RowContent {
  onClick?: () => void;
  /** For a row that is one of several choices. */
  pressed?: boolean;
  /** The path that the row opens. `navigation.linkTo` gives it together with `onClick`. */
  'data-preload'?: string;
  testId?: string;
}

const rowClass = (className?: string) =>
  mergeClassNames('flex min-h-14 w-full items-center gap-3 px-4 py-2.5 text-left', className);

const clickable = '-outline-offset-2 transition-colors hover:bg-raised/60 disabled:opacity-50';

/** A row of settings, options or facts: a button when there is something to do, else plain. */
export function ListRow({
  onClick,
  'data-preload': preload,
  pressed,
  disabled,
  testId,
  className,
  ...content
}: ListRowProps) {
  if (!onClick) {
    return (
      <div data-testid={testId} className={rowClass(className)}>
        <Content {...content} />
      </div>
    );
  }
  const chevron = <ChevronRight aria-hidden="true" className="text-faint -mr-1 size-4 shrink-0" />;
  return (
    <button
      type="button"
      data-testid={testId}
      data-preload={preload}
      aria-pressed={pressed}
      disabled={disabled}
      onClick={onClick}
      className={rowClass(mergeClassNames(clickable, className))}
    >
      <Content trailing={chevron} {...content} />
    </button>
  );
}

interface SwitchRowProps extends Omit<RowContent, 'trailing'> {
  /** Undefined until it is known: then there is nothing to switch yet. */
  checked: boolean | undefined;
  onCheckedChange: (checked: boolean) => void;
  testId?: string;
  switchTestId?: string;
}

/** A row that is switched on and off; a click anywhere on it counts, and its text names the switch. */
export function SwitchRow({ checked, onCheckedChange, disabled, testId, switchTestId, ...row }: SwitchRowProps) {
  const { className, ...content } = row;
  const control = (
    <Switch data-testid={switchTestId} checked={checked} disabled={disabled} onCheckedChange={onCheckedChange} />
  );
  return (
    <label data-testid={testId} className={rowClass(className)}>
      <Content {...content} trailing={control} />
    </label>
  );
}

function Content({ icon, title, subtitle, meta, trailing, danger, ...classNames }: RowContent) {
  const { textClassName, titleClassName, subtitleClassName } = classNames;
  return (
    <>
      {icon && (
        <span
          className={mergeClassNames(
            'grid size-5 shrink-0 place-items-center *:size-5',
            danger ? 'text-destructive' : 'text-muted',
          )}
        >
          {icon}
        </span>
      )}
      <span className={mergeClassNames('min-w-0 flex-1', textClassName)}>
        <span className={mergeClassNames('text-md block', danger && 'text-destructive', titleClassName)}>{title}</span>
        {subtitle && (
          <span className={mergeClassNames('text-muted block truncate text-xs', subtitleClassName)}>{subtitle}</span>
        )}
      </span>
      {meta && <span className="text-2sm text-muted max-w-[50%] truncate">{meta}</span>}
      {trailing}
    </>
  );
}
