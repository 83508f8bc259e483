import { expect, test } from 'vitest';
import { text } from './read.ts';
import { numberOrZero, flag, listOf, recordOrNull, shape } from './shape.ts';

const readPack = shape({ name: text, size: numberOrZero, owner: recordOrNull(shape({ isStaff: flag })) });

test('a list drops records without their id', () => {
  const readTags = listOf(shape({ id: text, uses: numberOrZero }));
  expect(readTags([{ id: 'quiet' }, { uses: 3 }, { id: null }, { id: 7 }])).toEqual([{ id: 'quiet', uses: 0 }]);
});

test('a shape gives whole records of whatever was sent, and no field beyond its table', () => {
  const sent = [
    { name: 'Snail', size: 16, owner: { isStaff: true }, secret: 1 },
    { name: 7, size: '16', owner: [] },
    null,
  ];
  expect(listOf(readPack)(sent)).toEqual([
    { name: 'Snail', size: 16, owner: { isStaff: true } },
    { name: '', size: 0, owner: null },
  ]);
});
