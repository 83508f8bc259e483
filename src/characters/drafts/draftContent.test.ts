import { expect, test } from 'vitest';
import { remoteChanges } from './draftContent.ts';

interface Fields {
  name?: string;
  storySeed?: string;
}

const base: Fields = { name: 'Mo' };

test.each<[what: string, shown: Fields, base: Fields, stored: Fields, shownThen: Fields]>([
  ['what only others have changed', { name: 'Mo' }, base, { name: 'Mona' }, { name: 'Mona' }],
  ['what only others have deleted', { name: 'Mo' }, base, { name: '' }, { name: '' }],
  ['no other text where one was typed', { name: 'Moritz' }, base, { name: 'Mona' }, { name: 'Moritz' }],
  ['no other text where one was deleted', { name: '' }, base, { name: 'Mona' }, { name: '' }],
  ['nothing in place of a text whose save had no answer', { name: 'Mo' }, {}, { name: '' }, { name: 'Mo' }],
  ['no field that the form lacks', { name: 'Mo' }, { ...base, storySeed: '' }, { storySeed: 'a lake' }, { name: 'Mo' }],
])('shows %s', (_what, shown, before, stored, shownThen) => {
  expect({ ...shown, ...remoteChanges(shown, before, stored) }).toEqual(shownThen);
});
