import type { AdminAnnouncement } from '#core/api/admin/announcements.ts';
import { say, type Text } from '../server/context.ts';
import { collection } from '../server/store.ts';

/** News from the people who run the service. */
interface Announcement {
  id: string;
  title: Text;
  summary?: Text;
  highlights: readonly Text[];
  details?: Text;
  linkUrl?: string;
  linkLabel?: Text;
  isActive: boolean;
  forceShowOnce: boolean;
  createdAt: string;
}

export const announcements = collection<Announcement>('announcements');

export const announcementView = (announcement: Announcement): AdminAnnouncement => ({
  ...announcement,
  title: say(announcement.title),
  summary: say(announcement.summary ?? ''),
  highlights: announcement.highlights.map(say),
  details: say(announcement.details ?? ''),
  linkUrl: announcement.linkUrl ?? '',
  linkLabel: say(announcement.linkLabel ?? ''),
});
