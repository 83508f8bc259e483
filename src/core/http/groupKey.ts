/** Files uploaded under one key become one bundle. Over plain HTTP a browser has no `randomUUID`. */
export const createGroupKey = (): string =>
  (crypto as Partial<Crypto>).randomUUID?.() ?? `${Date.now()}-${Math.random().toString(16).slice(2)}`;
