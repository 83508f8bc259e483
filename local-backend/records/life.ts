import type { Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

interface NotebookRecord {
  id: string;
  characterId: string;
  entryType: string;
  title?: Text;
  content: Text;
  mood?: Text;
  tags: readonly Text[];
  createdAt: string;
}

export const notebookEntries = collection<NotebookRecord>('notebook-entries', ({ characterId }) => characterId);

/** A day in the life of a character of the demo data, by its id; `time` is what a clock shows. */
interface Timeline {
  id: string;
  events: readonly { time: string; activity: Text }[];
}

export const timelines = collection<Timeline>('timelines');
