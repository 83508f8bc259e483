import { cloneElement, type ComponentProps, type ReactElement } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

const variants = {
  default: 'bg-accent text-on-accent hover:bg-accent-strong',
  destructive: 'bg-destructive text-on-state hover:bg-destructive/90',
  outline: 'border bg-surface hover:bg-raised',
  secondary: 'border bg-raised hover:border-faint',
  ghost: 'text-muted hover:bg-accent-soft hover:text-foreground',
  link: 'text-accent underline-offset-4 hover:underline',
};

const sizes = {
  default: 'h-12 rounded-xl px-4 text-sm',
  sm: 'h-9 rounded-lg px-3 text-2sm',
  lg: 'h-14 rounded-full px-8 text-base',
  icon: 'size-10 rounded-lg',
};

interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof variants;
  size?: keyof typeof sizes;
  /** Gives the look and the properties to the only child, a link for instance. */
  asChild?: boolean;
}

/** A button; one that sends its form says type="submit". */
export function Button({ variant = 'default', size = 'default', asChild, className, children, ...props }: ButtonProps) {
  const classes = mergeClassNames(
    'inline-flex shrink-0 items-center justify-center gap-2 font-medium whitespace-nowrap transition active:scale-95 disabled:pointer-events-none disabled:opacity-50',
    variants[variant],
    sizes[size],
    className,
  );
  if (asChild) {
    const child = children as ReactElement<{ className?: string }>;
    return cloneElement(child, { ...props, className: mergeClassNames(classes, child.props.className) });
  }
  return (
    <button type="button" {...props} className={classes}>
      {children}
    </button>
  );
}
