import { DatabaseSync, type StatementSync } from 'node:sqlite';

export interface Row {
  id: string;
  json: string;
}

/** Records in memory that can be read anew from their rows. */
interface Loadable {
  readonly name: string;
  load: (rows: Iterable<Row>) => void;
}

let database: DatabaseSync | undefined;
let write: StatementSync | undefined;
let remove: StatementSync | undefined;
let read: StatementSync | undefined;

/** What takes back in memory the changes of the open transaction. */
let takeBacks: (() => void)[] = [];
/** Those whose deleted records come back: the file knows their places among the others. */
const toReload = new Set<Loadable>();
/** Why changes were undone. They may be those of several requests, and none of these may be confirmed. */
let failure: { reason: unknown } | undefined;

/** Fails when another process has the file open. */
export function openDatabase(path: string): void {
  database = new DatabaseSync(path);
  database.exec(`
    pragma locking_mode = exclusive;
    pragma journal_mode = wal;
    pragma synchronous = normal;
    create table if not exists records (
      kind text not null, id text not null, json text not null, primary key (kind, id));
    create table if not exists damaged (
      kind text not null, id text not null, json text not null, primary key (kind, id, json));`);
  write = database.prepare(
    'insert into records (kind, id, json) values (?, ?, ?) on conflict (kind, id) do update set json = excluded.json',
  );
  remove = database.prepare('delete from records where kind = ? and id = ?');
  read = database.prepare('select id, json from records where kind = ? order by rowid');
}

/** Copies a row, since something else may be written under its id. */
export const keepDamaged = (kind: string, id: string): void =>
  void database
    ?.prepare('insert or ignore into damaged select kind, id, json from records where kind = ? and id = ?')
    .run(kind, id);

/** Reads from the file, where there is one; throws when that fails. */
export const probeStore = (): void => void database?.prepare('select id from records limit 1').get();

/** One by one, since all rows of a large collection would take as much memory as its entries. */
export const loadRows = (records: Loadable): void => records.load((read?.iterate(records.name) ?? []) as Iterable<Row>);

/** Runs a part of the open transaction. When it fails, the whole of that is undone, in memory too. */
export function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    if (takeBacks.length || toReload.size) failure = { reason: error };
    // A full disk may have ended it already.
    if (database?.isTransaction) database.exec('rollback');
    for (const takeBack of takeBacks.toReversed()) takeBack();
    takeBacks = [];
    for (const records of toReload) loadRows(records);
    toReload.clear();
    throw error;
  }
}

/** The first change begins a transaction, which ends before the process turns to other work. */
function change(run: () => void, takeBack?: () => void): void {
  if (!database) return;
  attempt(() => {
    if (!database?.isTransaction) {
      database?.exec('begin');
      // Queued from a promise's callback, it comes after all of those that are due.
      queueMicrotask(() => process.nextTick(saveUnasked));
    }
    run();
    if (takeBack) takeBacks.push(takeBack);
  });
}

export const writeRow = (kind: string, record: { id: string }, takeBack: () => void): void =>
  change(() => write?.run(kind, record.id, JSON.stringify(record)), takeBack);

export const deleteRow = (records: Loadable, id: string): void =>
  change(
    () => remove?.run(records.name, id),
    () => toReload.add(records),
  );

/** For a record that memory has no more room for: if the deletion is undone, it goes after the next start. */
export const dropRow = (kind: string, id: string): void => change(() => remove?.run(kind, id));

function commit(): void {
  if (!database?.isTransaction) return;
  attempt(() => database?.exec('commit'));
  takeBacks = [];
  toReload.clear();
}

/** Ends the open transaction. An answer that confirms a change must wait for it. */
export function saveChanges(): void {
  if (failure) throw failure.reason;
  commit();
}

function saveUnasked(): void {
  try {
    commit();
  } catch (error) {
    console.error('Changes could not be stored:', error);
  } finally {
    failure = undefined;
  }
}
