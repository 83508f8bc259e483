import { memo, type ReactNode, useEffect, useState } from 'react';
import { useScrollTopToRestore } from '#shell/layout/useScrollRestoration.ts';
import { NearEnd } from './NearEnd.tsx';

/** More than a screen holds. */
const BATCH_SIZE = 20;

/** In pixels. No row is lower: a finger couldn't hit it. */
const MIN_ROW_HEIGHT = 40;

interface GrowingRowsProps<T> {
  items: readonly T[];
  /** A row, with its key. */
  children: (item: T) => ReactNode;
}

/**
 * The rows of a list that may be long, rendered a batch at a time as the reader nears their end. They stay in the flow
 * of the page: any height, any grid, and the Tab key reaches them all.
 */
export function GrowingRows<T>({ items, children }: GrowingRowsProps<T>) {
  const scrollTop = useScrollTopToRestore();
  const [batches, setBatches] = useState(1 + Math.ceil(scrollTop / MIN_ROW_HEIGHT / BATCH_SIZE));
  const all = Math.ceil(items.length / BATCH_SIZE);

  // The browser's search finds only what is rendered.
  useEffect(() => {
    const renderAll = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
      if (key === 'f' && (ctrlKey || metaKey)) setBatches(Infinity);
    };
    window.addEventListener('keydown', renderAll);
    return () => window.removeEventListener('keydown', renderAll);
  }, []);

  return (
    <>
      {Array.from({ length: Math.min(batches, all) }, (_, i) => (
        <Batch key={i} items={items} start={i * BATCH_SIZE}>
          {children}
        </Batch>
      ))}
      {batches < all && (
        <div className="relative min-h-10">
          <NearEnd content={batches} onNear={() => setBatches(batches + 1)} />
        </div>
      )}
    </>
  );
}

/** Memoised, so that one more batch doesn't render those before it again. */
const Batch = memo(function Batch<T>({ items, start, children }: GrowingRowsProps<T> & { start: number }) {
  return items.slice(start, start + BATCH_SIZE).map((item) => children(item));
}) as <T>(props: GrowingRowsProps<T> & { start: number }) => ReactNode;
