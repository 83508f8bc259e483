import type { AdminCardTheme } from '#core/api/admin/cardThemes.ts';
import { collection } from '../server/store.ts';

/** The looks that an identity card can take. */
export const cardThemes = collection<AdminCardTheme>('card-themes');

export const sortedCardThemes = (): AdminCardTheme[] => cardThemes.all().toSorted((a, b) => a.sortOrder - b.sortOrder);
