import { beforeEach, describe, expect, it, vi } from 'vitest';

/** The store as a page that starts with this record and this browser language sees it. */
async function start(stored?: object, language = 'en-GB') {
  localStorage.clear();
  if (stored) localStorage.setItem('vesk-locale', JSON.stringify(stored));
  vi.stubGlobal('navigator', { language });
  vi.resetModules();
  const { LocaleStore } = await import('./localeStore.ts');
  return LocaleStore;
}

const kept = () => JSON.parse(localStorage.getItem('vesk-locale') ?? 'null') as unknown;

describe('LocaleStore', () => {
  beforeEach(() => vi.unstubAllGlobals());

  it.each([
    ['zh-TW', 'zh-CN'],
    ['en-GB', 'en'],
    ['ja', 'en'],
    ['', 'en'],
  ])('starts a browser in "%s" with %s', async (language, locale) => {
    expect((await start(undefined, language)).getState().locale).toBe(locale);
  });

  it.each([
    [
      'an old theme id alone',
      { state: { theme: 'coral-night' }, version: 0 },
      ['en', 'dark', 'coral-night', 'default'],
    ],
    ['an unknown locale', { state: { locale: 'fr' }, version: 0 }, ['fr', 'system', 'coral-spring', 'default']],
    [
      'the pink look of an earlier release',
      { state: { locale: 'zh-CN', appearanceMode: 'light', designSystem: 'soft-pink' } },
      ['zh-CN', 'light', 'coral-spring', 'soft-pink'],
    ],
    [
      'a record of another version',
      { state: { locale: 'zh-CN', appearanceMode: 'dark' }, version: 1 },
      ['en', 'system', 'coral-spring', 'default'],
    ],
  ])('restores %s', async (_, stored, expected) => {
    const { locale, appearanceMode, theme, themeStyle } = (await start(stored)).getState();
    expect([locale, appearanceMode, theme, themeStyle]).toEqual(expected);
  });

  it('keeps each change for the next start', async () => {
    const store = await start();
    store.getState().setLocale('zh-CN');
    store.getState().setTheme('aurora-green');
    store.getState().setFontFamily('serif');
    const state = {
      appearanceMode: 'dark',
      fontFamily: 'serif',
      locale: 'zh-CN',
      theme: 'coral-night',
      themeStyle: 'default',
    };
    expect(kept()).toEqual({ state, version: 0 });
    store.getState().setTheme('ocean');
    expect(store.getState()).toMatchObject({ appearanceMode: 'light', theme: 'coral-spring' });
  });

  it('stores the choice of the language that is the default already', async () => {
    const store = await start(undefined, 'en-GB');
    expect(kept()).toBeNull();
    store.getState().setLocale('en');
    expect(kept()).toMatchObject({ state: { locale: 'en' } });
  });

  it('undoes nothing that another tab has chosen, and writes nothing back to it', async () => {
    const store = await start();
    const chosen = JSON.stringify({ state: { appearanceMode: 'dark' }, version: 0 });
    localStorage.setItem('vesk-locale', chosen);
    window.dispatchEvent(new StorageEvent('storage', { key: 'vesk-locale' }));
    expect(store.getState().appearanceMode).toBe('dark');
    expect(localStorage.getItem('vesk-locale')).toBe(chosen);
    store.getState().setLocale('zh-CN');
    expect(kept()).toMatchObject({ state: { appearanceMode: 'dark', locale: 'zh-CN' } });
  });
});
