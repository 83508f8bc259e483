import { createContext, use, useState } from 'react';

type Hint = 'wechat-bind' | 'missing-voice';

/** A desktop goes from one conversation to another without leaving the page: the page remembers its hints. */
export const GivenHintsContext = createContext<Set<Hint> | null>(null);

export const createGivenHints = () => new Set<Hint>();

/** The hints that this page has had, and that don't come again. */
export function useGivenHints(): Set<Hint> {
  const [own] = useState(createGivenHints);
  return use(GivenHintsContext) ?? own;
}
