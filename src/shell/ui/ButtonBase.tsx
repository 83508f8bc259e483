import { cloneElement, type ComponentProps, type ReactElement } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

export interface ButtonBaseProps extends ComponentProps<'button'> {
  /** Gives the look and the properties to the only child, a link for instance. */
  asChild?: boolean;
}

/** What the buttons of the messenger and of the console have in common; one that sends its form says type="submit". */
export function ButtonBase({ asChild, className, children, ...props }: ButtonBaseProps) {
  if (asChild) {
    const child = children as ReactElement<{ className?: string }>;
    return cloneElement(child, { ...props, className: mergeClassNames(className, child.props.className) });
  }
  return (
    <button type="button" {...props} className={className}>
      {children}
    </button>
  );
}
