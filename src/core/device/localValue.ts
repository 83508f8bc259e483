import { openLocalStorage, writeItem } from './browserStorage.ts';

/** How a value is written as text. `read` may fail on a broken text: the value then counts as missing. */
export interface Codec<T> {
  read: (stored: string) => T;
  write: (value: T) => string;
}

export const asText: Codec<string> = { read: (stored) => stored, write: (value) => value };

/** JSON, read back through a reader for loose data. */
export const asJson = <T>(read: (value: unknown) => T): Codec<T> => ({
  read: (stored) => read(JSON.parse(stored)),
  write: (value) => JSON.stringify(value),
});

export interface LocalValue<T, F> {
  get: () => T | F;
  /** False when the write was dropped. */
  set: (value: T) => boolean;
  clear: () => void;
}

/**
 * One value in the page's own local storage. It never throws: where storage is blocked, closed or full, reads give the
 * fallback and writes are dropped.
 */
export function localValue<T, F = T>(key: string, codec: Codec<T>, fallback: F): LocalValue<T, F> {
  const attempt = <R>(work: (storage: Storage) => R): R | undefined => {
    try {
      return work(openLocalStorage());
    } catch {
      return undefined;
    }
  };
  return {
    get() {
      const found = attempt((storage) => {
        const stored = storage.getItem(key);
        return stored === null ? undefined : { value: codec.read(stored) };
      });
      return found ? found.value : fallback;
    },
    set: (value) =>
      attempt((storage) => {
        writeItem(storage, key, codec.write(value));
        return true;
      }) ?? false,
    clear: () => attempt((storage) => storage.removeItem(key)),
  };
}
