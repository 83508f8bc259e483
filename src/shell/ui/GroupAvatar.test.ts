import { expect, test } from 'vitest';
import { computeGroupAvatarLayout } from './GroupAvatar.tsx';

test.each([
  { members: 0, mode: 'icon', cells: [] },
  { members: 1, mode: 'single', cells: ['1'] },
  { members: 2, mode: 'double', cells: ['1', '2'] },
  { members: 3, mode: 'grid', cells: ['1', '2', '3', 'placeholder'] },
  { members: 4, mode: 'grid', cells: ['1', '2', '3', '4'] },
  { members: 5, mode: 'grid', cells: ['1', '2', '3', '+2'] },
  { members: 30, mode: 'grid', cells: ['1', '2', '3', '+6'] },
])('$members members', ({ members, mode, cells }) => {
  const people = Array.from({ length: members }, (_, i) => ({ name: String(i + 1) }));
  const layout = computeGroupAvatarLayout([{ src: null, name: '' }, ...people]);
  expect(layout.mode).toBe(mode);
  expect(
    layout.cells.map((cell) =>
      cell.kind === 'member' ? cell.member.name : cell.kind === 'overflow' ? `+${cell.overflowCount}` : cell.kind,
    ),
  ).toEqual(cells);
});
