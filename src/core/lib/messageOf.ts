/** The message of whatever was thrown, or `fallback` when it has none. */
export const messageOf = (error: unknown, fallback = ''): string =>
  (error instanceof Error && error.message) || fallback;
