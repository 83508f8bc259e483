import type * as v from 'valibot';
import type { Stamps } from '../server/crud.ts';
import { collection } from '../server/store.ts';
import type { DraftFields } from './characterFields.ts';

/** An unfinished character. A closed one keeps no text. */
export interface Draft extends Stamps {
  userId: string;
  mode: 'create';
  status: 'open' | 'committed' | 'discarded';
  payload: v.InferOutput<typeof DraftFields>;
  /** What a committed draft has become. */
  agentId?: string;
}

export const drafts = collection<Draft>('character-drafts', ({ userId }) => userId);
