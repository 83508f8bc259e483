import { type ReactNode, useEffect, useRef } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface ScreenHeadingProps {
  /** Stands above the title. */
  label?: string;
  title: ReactNode;
  hint?: string;
  className?: string;
}

/** Takes the focus when its screen comes in, so that keyboard and screen reader go on from there. */
export function ScreenHeading({ label, title, hint, className }: ScreenHeadingProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => heading.current?.focus({ preventScroll: true }), []);
  return (
    <header className={mergeClassNames('pt-3 pb-6 text-center', className)}>
      {label && <p className="text-2sm text-accent mb-2 font-medium">{label}</p>}
      <h1 ref={heading} tabIndex={-1} className="font-sans text-2xl outline-none">
        {title}
      </h1>
      {hint && <p className="text-muted mt-1.5 text-sm text-balance">{hint}</p>}
    </header>
  );
}
