import { onPageHidden } from '#core/platform/onPageHidden.ts';
import { onLocalDataWipe } from '#core/session/logout.ts';
import { type Edits, keysWithEdits, removeEdits, removeEditsOfAllTabs, storeEdits } from './storedEdits.ts';

interface KeptDraft {
  store: unknown;
  /** Without the secrets. */
  getEdits: () => Edits<object>;
}

/** The unsaved drafts of this tab by their storage key. They outlive their forms. */
const keptDrafts = new Map<string, KeptDraft>();

onPageHidden(() => keptDrafts.forEach(({ getEdits }, key) => storeEdits(key, getEdits())));
onLocalDataWipe(() => keptDrafts.clear());

export const getKeptStore = (key: string): unknown => keptDrafts.get(key)?.store;

export const keepDraft = (key: string, draft: KeptDraft): void => void keptDrafts.set(key, draft);

export function dropDraft(key: string): void {
  keptDrafts.delete(key);
  removeEdits(key);
}

/** A storage key ends with the id of its record, whichever form it is for. */
const draftsOf = (id: string) =>
  [...keptDrafts.keys(), ...keysWithEdits()].filter((key) => ` ${key}`.endsWith(` ${id}`));

export const hasDrafts = (): boolean => keptDrafts.size > 0 || keysWithEdits().length > 0;

export const hasDraftOf = (id: string): boolean => draftsOf(id).length > 0;

/** For a record that has been deleted. */
export function forgetDraftsOf(id: string): void {
  for (const key of draftsOf(id)) {
    keptDrafts.delete(key);
    removeEditsOfAllTabs(key);
  }
}
