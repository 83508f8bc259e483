import { isRecord } from '#core/lib/read.ts';

const badValues = [null, undefined, 7, 'text', { odd: true }, [null]];

type Spoiled = [what: string, value: unknown];

/** Copies of a good record, in each of which one field, however deep, holds something else. */
export function spoiledCopies(good: unknown, path = ''): Spoiled[] {
  if (!isRecord(good) && !Array.isArray(good)) return [];
  const withField = (name: string, value: unknown) =>
    Array.isArray(good) ? good.with(Number(name), value) : { ...good, [name]: value };
  return Object.entries(good).flatMap(([name, field]) => {
    const replaced = badValues.map((bad): Spoiled => [`${path}${name} = ${JSON.stringify(bad)}`, bad]);
    const spoiledInside = spoiledCopies(field, `${path}${name}.`);
    return [...replaced, ...spoiledInside].map(([what, value]): Spoiled => [what, withField(name, value)]);
  });
}
