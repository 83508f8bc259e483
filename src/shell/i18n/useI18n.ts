import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { logger } from '#core/platform/logger.ts';
import { LocaleStore } from './localeStore.ts';
import type { adminSection } from './texts/admin/adminSection.ts';
import type { Texts } from './texts/rows.ts';
import type { userSections } from './texts/userSections.ts';

export type Dictionary = Texts<typeof userSections> & { readonly admin: Texts<typeof adminSection> };

const chinese = { user: () => import('./texts/zh-CN.ts'), admin: () => import('./texts/zh-CN-admin.ts') };
const english: typeof chinese = { user: () => import('./texts/en.ts'), admin: () => import('./texts/en-admin.ts') };

const DictionaryStore = createStore<Dictionary>(() => ({}) as Dictionary);

let withAdmin = false;

/** The old texts stay on the screen until the new ones are there. */
async function loadDictionary(): Promise<void> {
  const { locale } = LocaleStore.getState();
  const wanted = [locale, withAdmin].join();
  const load = (language: typeof chinese) => Promise.all([language.user(), withAdmin ? language.admin() : undefined]);
  const [first, second] = locale === 'en' ? [english, chinese] : [chinese, english];
  // Offline, a language that was never used here cannot be had: better the other one than none.
  const [{ texts }, more] = await load(first).catch(() => load(second));
  if (wanted !== [LocaleStore.getState().locale, withAdmin].join()) return loadDictionary();
  DictionaryStore.setState({ ...texts, ...more } as Dictionary, true);
}

/** The start of the application waits for this before it renders. */
export const dictionaryReady = loadDictionary();
// Tests render single components, without that start.
if (import.meta.env.MODE === 'test') await dictionaryReady;

LocaleStore.subscribe((state, before) => {
  if (state.locale !== before.locale)
    loadDictionary().catch((error: unknown) => logger.warn('Cannot load texts', error));
});

/**
 * The texts of `admin` come with the console, which waits for them before it renders its frame. Outside it only the
 * console's name and the texts of the debug sidebar are there.
 */
export function loadAdminTexts(): Promise<void> {
  withAdmin = true;
  return loadDictionary();
}

/** All texts in the current language. */
export const useI18n = (): Dictionary => useStore(DictionaryStore);

/** The same outside a component, for a text that is shown once. */
export const currentDictionary = (): Dictionary => DictionaryStore.getState();
