import type { SearchProviderInput, SearchProviderInstance } from '#core/api/admin/searchProviders.ts';
import { number } from '#core/lib/read.ts';

const DEFAULT_PRIORITY = 100;

export const NEW_SEARCH_KEY = { name: '', apiKey: '', priority: String(DEFAULT_PRIORITY) };
export type SearchKeyForm = typeof NEW_SEARCH_KEY;

/** The stored key never comes back: the field is there for a new one. */
export const toSearchKeyForm = ({ name, priority }: SearchProviderInstance): SearchKeyForm => ({
  name,
  apiKey: '',
  priority: String(priority),
});

export const toSearchKeyInput = ({ name, apiKey, priority }: SearchKeyForm): SearchProviderInput => ({
  name: name.trim(),
  apiKey: apiKey.trim() || undefined,
  priority: number(Number.parseFloat(priority), DEFAULT_PRIORITY),
});
