export const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);

/** 0 where there is nothing to divide by. */
export const average = (total: number, count: number): number => (count ? total / count : 0);

/** As `Map.groupBy`, which the types that we share with older browsers don't have. */
export function groupBy<Item, Key>(items: Iterable<Item>, keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}
