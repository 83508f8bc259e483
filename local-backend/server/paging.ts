import * as v from 'valibot';
import { queryNumber } from './schemas.ts';

const MAX_PAGE_SIZE = 500;

/** For a query's schema: how many rows a page has. Who asks for too many gets the most there can be. */
export const limitParam = (fallback: number, max = MAX_PAGE_SIZE) =>
  v.pipe(
    v.optional(queryNumber, String(fallback)),
    v.minValue(1),
    v.transform((size) => Math.min(size, max)),
  );

/** To be spread into a query's schema: `v.object({ ...pageParams, search: v.optional(v.string()) })`. */
export const pageParams = { page: v.pipe(v.optional(queryNumber, '1'), v.minValue(1)), pageSize: limitParam(20) };
export const cursorParams = { cursor: v.optional(v.string()), limit: limitParam(20) };

/** One of the numbered pages of a list, in the envelope that the console reads. */
export function numberedPage<Row>(rows: readonly Row[], { page, pageSize }: { page: number; pageSize: number }) {
  const totalPages = Math.ceil(rows.length / pageSize);
  return {
    data: rows.slice((page - 1) * pageSize, page * pageSize),
    pagination: { page, pageSize, total: rows.length, totalPages, hasMore: page < totalPages },
  };
}

/** A cursor names the last row that was given and its place, which counts once that row has been deleted. */
function indexAfter(rows: readonly { id: string }[], cursor: string): number {
  const [, place = '0', lastId] = /^(\d+):(.*)$/.exec(cursor) ?? [];
  const index = rows.findIndex(({ id }) => id === lastId);
  return index < 0 ? Number(place) : index + 1;
}

/** The rows that follow a cursor; rows that were added in front meanwhile don't shift them. */
export function cursorPage<Row extends { id: string }>(
  rows: readonly Row[],
  { cursor, limit }: { cursor?: string; limit: number },
): { items: Row[]; nextCursor: string | null; hasMore: boolean } {
  const start = cursor ? indexAfter(rows, cursor) : 0;
  const end = start + limit;
  const hasMore = end < rows.length;
  return { items: rows.slice(start, end), nextCursor: hasMore ? `${end - 1}:${rows[end - 1]?.id}` : null, hasMore };
}
