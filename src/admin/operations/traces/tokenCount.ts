/** 999 · 12.3k */
export function formatTokenCount(count: number | null, missing = '—'): string {
  if (count === null) return missing;
  return count < 1000 ? String(count) : `${(count / 1000).toFixed(1)}k`;
}
