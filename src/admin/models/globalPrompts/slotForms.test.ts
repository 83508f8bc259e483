import { expect, test } from 'vitest';
import { areSettingsValid, toggleInjectionPoint } from './slotForms.ts';

test.each([
  [['private_chat', 'group_chat'], 'all', ['all']],
  [['all'], 'all', []],
  [['all'], 'private_chat', ['private_chat']],
  [['group_chat'], 'private_chat', ['group_chat', 'private_chat']],
  [['private_chat', 'wakeup'], 'private_chat', ['wakeup']],
])('with %j chosen, %s leaves %j', (points, pressed, expected) => {
  expect(toggleInjectionPoint(points, pressed)).toEqual(expected);
});

test.each([
  [{ sortOrder: -3 }, true],
  [{ sortOrder: NaN }, false],
  [{ title: ' ' }, false],
  [{ injectionPoints: [] }, false],
])('settings with %j are valid: %s', (changes, expected) => {
  const settings = { title: '规则', description: '', injectionPoints: ['all'], sortOrder: 0 };
  expect(areSettingsValid({ ...settings, ...changes })).toBe(expected);
});
