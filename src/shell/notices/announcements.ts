import { queryOptions } from '@tanstack/react-query';
import { asJson, localValue } from '#core/device/localValue.ts';
import { api } from '#core/http/request.ts';
import { texts } from '#core/lib/read.ts';

/** What staff want every user to see once. */
export interface Announcement {
  id: string;
  title: string;
  summary?: string;
  highlights: string[];
  /** Shown in the console only. */
  details?: string;
  linkUrl?: string;
  linkLabel?: string;
  isActive: boolean;
  createdAt: string;
  forceShowOnce?: boolean;
}

export const activeAnnouncementsQuery = queryOptions({
  queryKey: ['announcements', 'active'],
  queryFn: () => api.get<{ announcements: Announcement[] }>('/app/announcements/active'),
  select: ({ announcements }) => announcements,
  staleTime: 60_000,
});

const KEPT = 50;
const dismissedIds = localValue<string[]>('vesk:dismissed-announcements', asJson(texts), []);

export const loadDismissedAnnouncementIds = (): string[] => dismissedIds.get();

export function addDismissedAnnouncementId(id: string): void {
  const ids = dismissedIds.get();
  if (!ids.includes(id)) dismissedIds.set([...ids, id].slice(-KEPT));
}
