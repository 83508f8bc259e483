/**
 * Request paths with ids in them: every inserted value becomes one encoded segment, so that a value from a link can
 * never name another endpoint. apiPath`/conversations/${id}/messages`
 */
export function apiPath(parts: TemplateStringsArray, ...values: readonly (string | number)[]): string {
  return parts.reduce((path, part, i) => path + segment(values[i - 1] ?? '') + part);
}

function segment(value: string | number): string {
  const encoded = encodeURIComponent(value);
  // Browsers resolve "." and ".." (encoded dots too) before sending, so these two cannot be ids.
  if (encoded === '.' || encoded === '..') throw new Error(`Not an id: ${encoded}`);
  return encoded;
}

/** Values that a query can carry; absent ones are left out. */
export type Query = Readonly<Record<string, string | number | boolean | null | undefined>>;

/** Of the entries that have a value, "?" included; empty without any. */
export function queryString(query: Query = {}): string {
  const pairs = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) if (value !== undefined) pairs.append(name, String(value));
  const result = pairs.toString();
  return result && `?${result}`;
}
