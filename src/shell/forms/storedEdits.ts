import { persistedStore } from '#core/device/persistedStore.ts';
import { storageKeys } from '#core/device/storageKeys.ts';
import { fieldsOf, isRecord, number } from '#core/lib/read.ts';
import { onLocalDataWipe } from '#core/session/logout.ts';
import { isEqual } from './mergeEdits.ts';

export interface Edits<Fields> {
  /** What was typed. */
  edits: Partial<Fields>;
  /** The values that were edited: the stored ones as last shown, or saved here. */
  base: Partial<Fields>;
  /** What saves have sent without an answer so far. It may be stored. */
  sent: Partial<Fields>;
}

export const NO_EDITS = { edits: {}, base: {}, sent: {} };

/** One field of `Edits`, where `known` is its `base`. */
type StoredEdit = Readonly<{ typed?: unknown; known?: unknown; sent?: unknown }>;
type StoredEdits = Readonly<Record<string, StoredEdit>>;

interface StoredForms {
  /** By storage key. */
  forms: Readonly<Record<string, { edits: StoredEdits; storedAt: number }>>;
}

/** The record may have gone by then. */
const LIFETIME_MS = 30 * 24 * 60 * 60 * 1000;

const mapValues = <T, R>(record: Readonly<Record<string, T>>, change: (value: T) => R) =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value)]));

function readForms({ forms }: { forms?: unknown }): StoredForms {
  const read = mapValues(fieldsOf(forms), (form) => {
    const { edits, storedAt } = fieldsOf(form);
    return { edits: mapValues(fieldsOf(edits), fieldsOf), storedAt: number(storedAt, 0) };
  });
  return { forms: read };
}

/** Edits as they stood when their page was last hidden, since a phone may drop it then. */
const FormStore = persistedStore<StoredForms>(() => ({ forms: {} }), {
  key: storageKeys.unsavedEdits,
  syncsTabs: true,
  keep: readForms,
  restore: readForms,
});
onLocalDataWipe(() => FormStore.setState({ forms: {} }));
FormStore.setState(({ forms }) => ({
  forms: Object.fromEntries(Object.entries(forms).filter(([, form]) => Date.now() - form.storedAt < LIFETIME_MS)),
}));

/** What this tab has last read or stored, by storage key. */
const ownEdits = new Map<string, StoredEdits>();

export const keysWithEdits = (): string[] => Object.keys(FormStore.getState().forms);

/** An update may have given a field another kind of value since. */
const hasTypeOf = (value: unknown, example: unknown) =>
  (value ?? null) === null ||
  (example ?? null) === null ||
  (typeof value === typeof example && Array.isArray(value) === Array.isArray(example));

export function readEdits<Fields extends object>(key: string, record: Fields): Edits<Fields> {
  const stored = FormStore.getState().forms[key]?.edits ?? {};
  ownEdits.set(key, stored);
  const edits = Object.entries(stored).filter(([field, { typed }]) => hasTypeOf(typed, record[field as keyof Fields]));
  const all = (part: keyof StoredEdit) =>
    Object.fromEntries(
      edits.flatMap(([field, edit]) => (part in edit ? [[field, edit[part]]] : [])),
    ) as Partial<Fields>;
  return { edits: all('typed'), base: all('known'), sent: all('sent') };
}

/** A chosen file, for instance, can't become JSON. */
const isSerializable = (value: unknown): boolean =>
  isRecord(value)
    ? value.constructor === Object && Object.values(value).every(isSerializable)
    : Array.isArray(value)
      ? value.every(isSerializable)
      : !Number.isNaN(value);

function toStored<Fields extends object>({ edits, base, sent }: Edits<Fields>): StoredEdits {
  const fields = (Object.keys(edits) as (keyof Fields)[]).filter((field) => isSerializable(edits[field]));
  const stored = fields.map((field) => [field, { typed: edits[field] ?? null, known: base[field], sent: sent[field] }]);
  // As it will be read back.
  return JSON.parse(JSON.stringify(Object.fromEntries(stored))) as StoredEdits;
}

/** Replaces what this tab has stored before. What another one has changed, saved or dropped since stays so. */
export function storeEdits<Fields extends object>(key: string, latest: Edits<Fields>): void {
  const own = ownEdits.get(key) ?? {};
  const edits = toStored(latest);
  const fields = Object.keys({ ...own, ...edits });
  if (fields.length === 0) return;
  ownEdits.set(key, edits);
  FormStore.setState(({ forms: { [key]: form, ...others } }) => {
    const stored: Record<string, StoredEdit> = { ...form?.edits };
    for (const field of fields) {
      const edit = edits[field];
      if (edit && !isEqual(edit, own[field])) stored[field] = edit;
      if (!edit && isEqual(stored[field], own[field])) delete stored[field];
    }
    const isEmpty = Object.keys(stored).length === 0;
    return { forms: isEmpty ? others : { ...others, [key]: { edits: stored, storedAt: Date.now() } } };
  });
}

/** Removes what this tab has stored; what another one has stored since stays. */
export const removeEdits = (key: string): void => storeEdits(key, NO_EDITS);

export function removeEditsOfAllTabs(key: string): void {
  ownEdits.delete(key);
  FormStore.setState(({ forms: { [key]: _, ...forms } }) => ({ forms }));
}
