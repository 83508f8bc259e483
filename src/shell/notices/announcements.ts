import { queryOptions } from '@tanstack/react-query';
import { asJson, localValue } from '#core/device/localValue.ts';
import { api } from '#core/http/request.ts';
import { text, texts } from '#core/lib/read.ts';
import { inField, listOf, shape } from '#core/lib/shape.ts';

/** What staff want every user to see once. */
const readAnnouncement = shape({
  id: text,
  title: text,
  summary: text,
  highlights: texts,
  linkUrl: text,
  linkLabel: text,
});

export const activeAnnouncementsQuery = queryOptions({
  queryKey: ['announcements', 'active'],
  queryFn: async () => inField('announcements', listOf(readAnnouncement))(await api.get('/app/announcements/active')),
  staleTime: 60_000,
});

const KEPT = 50;
const dismissedIds = localValue<string[]>('vesk:dismissed-announcements', asJson(texts), []);

export const loadDismissedAnnouncementIds = (): string[] => dismissedIds.get();

export function addDismissedAnnouncementId(id: string): void {
  const ids = dismissedIds.get();
  if (!ids.includes(id)) dismissedIds.set([...ids, id].slice(-KEPT));
}
