import { infiniteQueryOptions, type InfiniteData } from '@tanstack/react-query';
import { getNotebookEntries, type NotebookEntry, type NotebookPage } from '#core/api/notebook.ts';
import { serviceNow } from '#core/status/serviceClock.ts';
import { formatMonthDay } from '#shell/ui/times.ts';

const notebookQueryKeys = { entries: (characterId: string) => ['notebook', characterId, 'entries'] } as const;

const entriesOfPages = ({ pages }: InfiniteData<NotebookPage>) => pages.flatMap(({ entries }) => entries);

export const notebookEntriesQueryOptions = (characterId: string, limit = 20) =>
  infiniteQueryOptions({
    queryKey: notebookQueryKeys.entries(characterId),
    queryFn: ({ pageParam }) => getNotebookEntries(characterId, { limit, cursor: pageParam || undefined }),
    initialPageParam: '',
    getNextPageParam: ({ nextCursor }) => nextCursor,
    select: entriesOfPages,
    enabled: characterId !== '',
    staleTime: 30_000,
  });

const DAY_MS = 86_400_000;

const midnightOf = (time: string | number) => new Date(time).setHours(0, 0, 0, 0);

function dayLabel(time: string, today: number): string {
  // Rounded, since a day on which the clocks change has 23 or 25 hours.
  const daysAgo = Math.round((today - midnightOf(time)) / DAY_MS);
  if (daysAgo === 0) return '今天';
  if (daysAgo === 1) return '昨天';
  return daysAgo >= 7 ? formatMonthDay(time) : '更早';
}

export function groupNotebookEntriesByDay<Entry extends Pick<NotebookEntry, 'createdAt'>>(entries: readonly Entry[]) {
  const today = midnightOf(serviceNow());
  const groups = new Map<string, { label: string; entries: Entry[] }>();
  for (const entry of entries) {
    const label = dayLabel(entry.createdAt, today);
    const group = groups.get(label) ?? { label, entries: [] };
    group.entries.push(entry);
    groups.set(label, group);
  }
  return [...groups.values()];
}

export const truncateWithEllipsis = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length)}…` : text;
