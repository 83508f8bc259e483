/** Empties a field for codes when another code was sent, unless that one has already been typed into it. */
export const clearOldCode =
  (oldCode: string) =>
  (typed: string): string =>
    typed === oldCode ? '' : typed;
