import { createStore, type StateCreator, type StoreApi } from 'zustand/vanilla';
import { isRecord, type Loose, number, parseJson } from '#core/lib/read.ts';
import { logger } from '#core/platform/logger.ts';
import { persistentSyncStorage } from './kvStorage.ts';

interface Persistence<S> {
  key: string;
  /** The persistent layer, unless told otherwise. */
  storage?: () => Pick<Storage, 'getItem' | 'setItem'>;
  /** The fields that outlive the page. */
  keep: (state: S) => object;
  /** Also stores a change to the same value: choosing the default is a choice too. */
  writesEveryChange?: boolean;
  /** What a stored record adds to the first state. It comes from the device: read it as loose data. */
  restore: (stored: Loose) => Partial<S>;
}

/**
 * A store whose chosen fields are kept on the device as {state, version}. It is restored before this returns. When
 * the storage fails, a change lasts until the page is closed.
 */
export function persistedStore<S>(create: StateCreator<S>, persistence: Persistence<S>): StoreApi<S> {
  const { key, storage = () => persistentSyncStorage, keep, restore, writesEveryChange } = persistence;
  const store = createStore<S>()(create);
  try {
    const record = parseJson(storage().getItem(key));
    if (isRecord(record) && isRecord(record.state) && number(record.version, 0) === 0)
      store.setState(restore(record.state));
  } catch (error) {
    logger.warn(`Cannot read ${key}`, error);
  }
  const recordText = () => JSON.stringify({ state: keep(store.getState()), version: 0 });
  let kept = recordText();
  store.subscribe(() => {
    const next = recordText();
    if (next === kept && !writesEveryChange) return;
    try {
      storage().setItem(key, next);
      kept = next;
    } catch (error) {
      logger.warn(`Cannot keep ${key}`, error);
    }
  });
  return store;
}
