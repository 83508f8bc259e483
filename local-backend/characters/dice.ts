import { createHash } from 'node:crypto';

/** Choices that look random, and are the same for the same seed. */
export class Dice {
  readonly #seed: string;
  #throws = 0;

  constructor(seed: string) {
    this.#seed = createHash('sha256').update(seed).digest('hex');
  }

  /** A whole number from `min` to `max`, both included. */
  between(min: number, max: number): number {
    const hash = createHash('sha256')
      .update(`${this.#seed} ${this.#throws++}`)
      .digest();
    return min + (hash.readUInt32BE() % (max - min + 1));
  }

  pick<T>(choices: readonly [T, ...T[]]): T {
    return choices[this.between(0, choices.length - 1)] ?? choices[0];
  }
}
