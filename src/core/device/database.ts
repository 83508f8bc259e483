import { type DBSchema, type IDBPDatabase, type OpenDBCallbacks, openDB } from 'idb';

/**
 * A local database that is opened at its first use and then shared. A failed opening, or a connection that the
 * browser has ended, is forgotten, so that the next use opens it again.
 *
 *   const openMessageDb = openDatabase<Schema>('vesk-messages', 1, (db) => db.createObjectStore(…));
 *   const db = await openMessageDb();
 */
export function openDatabase<S extends DBSchema>(
  name: string,
  version: number,
  upgrade: NonNullable<OpenDBCallbacks<S>['upgrade']>,
): () => Promise<IDBPDatabase<S>> {
  let opening: Promise<IDBPDatabase<S>> | undefined;
  const forget = () => {
    opening = undefined;
  };
  const open = async () => {
    const db = await openDB<S>(name, version, { upgrade, terminated: forget });
    // Another tab wants to upgrade or delete the database: let it.
    db.addEventListener('versionchange', () => {
      db.close();
      forget();
    });
    return db;
  };
  return () =>
    (opening ??= open().catch((error: unknown) => {
      forget();
      throw error;
    }));
}
