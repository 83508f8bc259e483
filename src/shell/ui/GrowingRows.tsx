import { type ReactNode, useState } from 'react';
import { NearEnd } from './NearEnd.tsx';

/** More than a screen holds. */
const BATCH_SIZE = 20;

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
  const [count, setCount] = useState(BATCH_SIZE);
  return (
    <>
      {items.slice(0, count).map((item) => children(item))}
      {count < items.length && (
        <div className="relative min-h-10">
          <NearEnd content={count} onNear={() => setCount(count + BATCH_SIZE)} />
        </div>
      )}
    </>
  );
}
