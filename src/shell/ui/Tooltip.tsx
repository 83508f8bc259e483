import { Tooltip as Primitive } from 'radix-ui';
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface TooltipProps extends Omit<ComponentProps<typeof Primitive.Content>, 'content' | 'children'> {
  content: ReactNode;
  hasArrow?: boolean;
  /** What it explains: one element that can take the focus. */
  children: ReactElement;
}

/** A few words on hover and on focus. A finger never sees them: nothing may be said only here. */
export function Tooltip({ content, hasArrow, className, children, ...props }: TooltipProps) {
  return (
    <Primitive.Provider delayDuration={300}>
      <Primitive.Root>
        <Primitive.Trigger asChild>{children}</Primitive.Trigger>
        {content && (
          <Primitive.Portal>
            <Primitive.Content
              sideOffset={6}
              collisionPadding={8}
              {...props}
              className={mergeClassNames(
                'bg-floating text-foreground animate-popup-in z-50 max-w-72 rounded-md border px-2.5 py-1.5 text-xs wrap-anywhere shadow-md',
                className,
              )}
            >
              {content}
              {hasArrow && <Primitive.Arrow className="fill-line" />}
            </Primitive.Content>
          </Primitive.Portal>
        )}
      </Primitive.Root>
    </Primitive.Provider>
  );
}
