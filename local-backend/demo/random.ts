/** Draws from a fixed seed, so that every first start makes the same sample data. */
export class Random {
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
  }

  /** From 0 up to, but without, 1. A linear congruential generator is plenty for sample data. */
  next(): number {
    this.#state = (Math.imul(this.#state, 1_664_525) + 1_013_904_223) >>> 0;
    return this.#state / 2 ** 32;
  }

  /** A whole number; both ends can come. */
  between(min: number, max: number): number {
    return min + Math.floor(this.next() * (max - min + 1));
  }

  /** A whole number within two fifths of a typical one. */
  around(typical: number): number {
    return Math.round(typical * (0.6 + this.next() * 0.8));
  }

  pick<Item>(items: readonly Item[]): Item | undefined {
    return items[this.between(0, items.length - 1)];
  }

  pickByWeight<Item extends { weight: number }>(items: readonly Item[]): Item | undefined {
    let rest = this.next() * items.reduce((sum, { weight }) => sum + weight, 0);
    for (const item of items) {
      rest -= item.weight;
      if (rest < 0) return item;
    }
    return undefined;
  }

  /** Shaped like the start of a UUID, since the console shows the first characters of ids. */
  id(): string {
    const part = () =>
      this.between(0, 2 ** 32 - 1)
        .toString(16)
        .padStart(8, '0');
    return `${part()}-${part()}`;
  }
}
