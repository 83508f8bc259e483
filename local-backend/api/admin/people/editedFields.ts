import { isDeepStrictEqual } from 'node:util';

/**
 * The fields of a form that differ from what staff were shown. The forms send all of theirs, and writing back an
 * untouched text would lose its other language.
 */
export function editedFields<Form extends object>(form: Form, shown: Partial<Record<keyof Form, unknown>>) {
  const edited: Partial<Form> = { ...form };
  for (const name in form) {
    if (isDeepStrictEqual(form[name] ?? '', shown[name] ?? '')) delete edited[name];
  }
  return edited;
}
