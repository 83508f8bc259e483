import type { Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

/** News from the people who run the service. */
interface Announcement {
  id: string;
  title: Text;
  summary?: Text;
  highlights: readonly Text[];
  linkUrl?: string;
  linkLabel?: Text;
  isActive: boolean;
  forceShowOnce: boolean;
  createdAt: string;
}

export const announcements = collection<Announcement>('announcements');
