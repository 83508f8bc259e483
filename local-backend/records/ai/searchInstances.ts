import type { SearchProviderInstance } from '#core/api/admin/searchProviders.ts';
import { collection } from '../../server/store.ts';

/** The keys for web search. Nothing here calls a vendor, so of a key only its mask is kept. */
export const searchInstances = collection<SearchProviderInstance>('search-instances');
