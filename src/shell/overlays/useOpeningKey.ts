import { useState } from 'react';

/** A key for an overlay's content that is to start afresh also when it is opened again while it still fades out. */
export function useOpeningKey(isOpen: boolean): number {
  const [opening, setOpening] = useState({ isOpen, key: 0 });
  if (opening.isOpen !== isOpen) setOpening({ isOpen, key: opening.key + 1 });
  return opening.key;
}
