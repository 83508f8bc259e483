/** A browser storage with room for so many entries. */
export function limitedStorage(room: number) {
  const entries = new Map<string, string>();
  return {
    entries,
    getItem: (key: string) => entries.get(key) ?? null,
    removeItem: (key: string) => void entries.delete(key),
    setItem(key: string, value: string) {
      if (entries.size >= room && !entries.has(key)) throw new DOMException('Full', 'QuotaExceededError');
      entries.set(key, value);
    },
  };
}
