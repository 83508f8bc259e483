/** What a browser makes of a lost connection, a wait without end, and the page of a hotel's network. */
const networkErrors = [TypeError, DOMException, SyntaxError];
export const isNetworkError = (error: unknown): boolean => networkErrors.some((kind) => error instanceof kind);

/** What the error says of itself, even in the browser's English: for records, and for what is told apart by it. */
export const rawMessageOf = (error: unknown): string => (error instanceof Error ? error.message : '');

/** The message of whatever was thrown, or `fallback` when it has none that people could use. */
export const messageOf = (error: unknown, fallback: string): string =>
  (!isNetworkError(error) && rawMessageOf(error)) || fallback;
