import { useEffect, useRef } from 'react';

/** Takes the focus when its step comes in, so that keyboard and screen reader go on from there. */
export function StepHeading({ title, hint }: { title: string; hint: string }) {
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => heading.current?.focus({ preventScroll: true }), []);
  return (
    <header className="pt-3 pb-6 text-center">
      <h1 ref={heading} tabIndex={-1} className="text-2xl outline-none">
        {title}
      </h1>
      <p className="text-muted mt-1.5 text-sm">{hint}</p>
    </header>
  );
}
