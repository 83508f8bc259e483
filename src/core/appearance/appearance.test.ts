import { afterEach, expect, test, vi } from 'vitest';
import { bootAppearance, parsePersistedAppearance } from './appearance.ts';

afterEach(() => void vi.restoreAllMocks());

test.each([
  { stored: {}, appearanceMode: 'system', appearance: 'dark', themeStyle: 'default' },
  { stored: { theme: 'aurora-green' }, appearanceMode: 'dark', theme: 'coral-night', themeStyle: 'default' },
  { stored: { theme: 'ocean' }, appearanceMode: 'light', theme: 'coral-spring' },
  { stored: { appearanceMode: 'sepia', fontFamily: 'comic' }, appearanceMode: 'system', fontFamily: 'system' },
  { stored: { appearanceMode: 'light', designSystem: 'soft-pink' }, appearance: 'light', themeStyle: 'soft-pink' },
])('$stored of any release is read as a valid choice', ({ stored, ...choice }) => {
  expect(parsePersistedAppearance(JSON.stringify({ state: stored, version: 0 }), 'dark')).toMatchObject(choice);
});

test('the stored choice is on the root element before the first paint', () => {
  const root = document.documentElement;
  root.className = 'theme-dark page';
  localStorage.setItem(
    'vesk-locale',
    '{"state":{"appearanceMode":"light","fontFamily":"serif","themeStyle":"soft-pink"}}',
  );
  bootAppearance();
  expect(root.className).toBe('page theme-light theme-style-soft-pink theme-font-serif');
  expect(root.dataset).toMatchObject({ theme: 'soft-pink', appearanceMode: 'light', effectiveAppearance: 'light' });

  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  localStorage.setItem('vesk-locale', 'broken');
  bootAppearance();
  expect(root.className).toBe('page theme-dark theme-style-default theme-font-system');
  expect(root.dataset).toMatchObject({ appearanceMode: 'system', effectiveAppearance: 'dark' });
});
