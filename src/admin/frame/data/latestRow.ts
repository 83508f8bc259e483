import type { FetchQueryOptions, QueryKey } from '@tanstack/react-query';
import { fetchLatest } from '#core/query/fetchLatest.ts';

/** A record as it is stored now, for a save: where only the whole list can be asked for. */
export async function latestMatch<Answer, Row, Key extends QueryKey>(
  list: FetchQueryOptions<Answer, Error, Row[], Key>,
  isWanted: (row: Row) => boolean,
): Promise<Row> {
  const row = (await fetchLatest(list)).find(isWanted);
  if (!row) throw new Error('这条记录已被删除');
  return row;
}

export const latestRow = <Answer, Row extends { id: string }, Key extends QueryKey>(
  list: FetchQueryOptions<Answer, Error, Row[], Key>,
  id: string,
): Promise<Row> => latestMatch(list, (row) => row.id === id);
