import * as v from 'valibot';
import { isRecord, type Loose } from './read.ts';

/** A text that says something, trimmed. The message is the refusal's sentence for an empty one. */
export const filledText = (message?: string) => v.pipe(v.string(), v.trim(), v.nonEmpty(message));

/** A whole number from 0 up. */
export const wholeNumber = v.pipe(v.number(), v.safeInteger(), v.minValue(0));

/** An object that is kept and given back, but never looked into. */
export const anyObject = v.custom<Loose>(isRecord, 'An object was expected.');

/** In a query everything is a text: these two read "12" and "true". */
export const queryNumber = v.pipe(v.string(), v.digits(), v.transform(Number), v.safeInteger());
export const queryFlag = v.pipe(
  v.picklist(['true', 'false', '1', '0']),
  v.transform((flag) => flag === 'true' || flag === '1'),
);

/** A point in time, given back in the form in which records keep theirs, so that the two compare as texts. */
export const queryTime = v.pipe(
  v.string(),
  v.transform((text) => new Date(text)),
  v.date('A time was expected.'),
  v.transform((time) => time.toISOString()),
);
