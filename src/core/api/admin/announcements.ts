import { text, texts } from '#core/lib/read.ts';
import { flag, shape } from '#core/lib/shape.ts';

export const readAdminAnnouncement = shape({
  id: text,
  title: text,
  summary: text,
  highlights: texts,
  details: text,
  linkUrl: text,
  linkLabel: text,
  isActive: flag,
  createdAt: text,
});
export type AdminAnnouncement = ReturnType<typeof readAdminAnnouncement>;

export type AnnouncementInput = Partial<Omit<AdminAnnouncement, 'id' | 'createdAt'>> & { forceShowOnce?: boolean };
