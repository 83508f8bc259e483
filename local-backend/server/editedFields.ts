import { isDeepStrictEqual } from 'node:util';
import type { GenericSchema } from 'valibot';
import { readerOf, type Reader } from './input.ts';
import { anyObject } from './schemas.ts';

/**
 * The fields of a form that differ from what its user was shown. The forms send all of theirs, and writing back an
 * untouched text would lose its other language.
 */
export function editedFields<Form extends object>(form: Form, shown: Partial<Record<keyof Form, unknown>>) {
  const edited: Partial<Form> = { ...form };
  for (const name in form) {
    if (name in shown && isDeepStrictEqual(form[name] ?? '', shown[name] ?? '')) delete edited[name];
  }
  return edited;
}

/** Reads only what was edited: an untouched text may be longer than is taken today. */
export const readEdited = <Schema extends GenericSchema>(readBody: Reader, schema: Schema, shown: object) =>
  readerOf(editedFields(readBody(anyObject), { ...shown }))(schema);
