import { collection } from '../server/store.ts';

/** Raise it when the keywords gain a tag: what was classified before then counts as stale. */
export const TAG_RULES_VERSION = 2;

/** The tags of a template, under its id. */
export interface Classification {
  id: string;
  contentDirections: string[];
  personalityTypes: string[];
  roleTags: string[];
  rulesVersion: number;
}

export const classifications = collection<Classification>('classifications');
