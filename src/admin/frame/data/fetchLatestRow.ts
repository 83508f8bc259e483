import type { FetchQueryOptions, QueryKey } from '@tanstack/react-query';
import { fetchLatest } from '#core/query/fetchLatest.ts';

/** Fetches a record as it is stored now, for a save: from its list, as it has no endpoint of its own. */
export async function fetchLatestMatch<Answer, Row, Key extends QueryKey>(
  list: FetchQueryOptions<Answer, Error, Row[], Key>,
  isWanted: (row: Row) => boolean,
): Promise<Row> {
  const row = (await fetchLatest(list)).find(isWanted);
  if (!row) throw new Error('这条记录已被删除');
  return row;
}

export const fetchLatestRow = <Answer, Row extends { id: string }, Key extends QueryKey>(
  list: FetchQueryOptions<Answer, Error, Row[], Key>,
  id: string,
): Promise<Row> => fetchLatestMatch(list, (row) => row.id === id);
