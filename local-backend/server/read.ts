/** Readers for what clients send: a body or a frame is loose data until it has gone through these. */

export type Loose = Readonly<Record<string, unknown>>;

export const isRecord = (value: unknown): value is Loose =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const text = (value: unknown, fallback = ''): string => (typeof value === 'string' ? value : fallback);

/** A text that says something, else undefined. */
export const filled = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() ? value.trim() : undefined;

export const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

export const records = (value: unknown): Loose[] => (Array.isArray(value) ? value.filter(isRecord) : []);

export function parseJson(source: string): unknown {
  try {
    return JSON.parse(source) as unknown;
  } catch {
    return undefined;
  }
}

/** The fields of a form that were sent, and no others. */
export const pick = <T, const Name extends keyof T>(source: Loose, names: readonly Name[]): Partial<Pick<T, Name>> =>
  Object.fromEntries(
    names.filter((name) => String(name) in source).map((name) => [name, source[String(name)]]),
  ) as Partial<Pick<T, Name>>;
