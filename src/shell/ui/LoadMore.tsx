import { useEffect, useRef, type ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Spinner } from './Spinner.tsx';

interface LoadMoreProps {
  hasMore: boolean;
  isLoading: boolean;
  /** How much of the list there is. A load that brings nothing is tried again when the reader comes back here. */
  loaded: number;
  onLoadMore: () => void;
  /** Stands in place of the spinner. */
  loadingLabel?: string;
  /** Stands here when nothing is loading: that this was all, for instance. */
  children?: ReactNode;
  testId?: string;
  className?: string;
}

/** The end of a list that goes on: asks for more before the reader gets there. */
export function LoadMore(props: LoadMoreProps) {
  const { hasMore, isLoading, loaded, onLoadMore, loadingLabel, children, testId, className } = props;
  const line = useRef<HTMLSpanElement>(null);
  const load = useRef<() => void>(undefined);
  useEffect(() => {
    load.current = isLoading ? undefined : onLoadMore;
  });
  useEffect(() => {
    if (!hasMore || !line.current) return;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some((entry) => entry.isIntersecting)) load.current?.();
    });
    observer.observe(line.current);
    return () => observer.disconnect();
  }, [hasMore, loaded]);
  return (
    <div
      data-testid={testId}
      className={mergeClassNames('text-muted relative grid min-h-10 place-items-center text-xs', className)}
    >
      {/* What is watched reaches 200 px up into the list. */}
      <span ref={line} className="pointer-events-none absolute inset-x-0 -top-50 bottom-0" />
      {isLoading ? (loadingLabel ?? <Spinner />) : children}
    </div>
  );
}
