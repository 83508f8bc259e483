import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { now, timeText } from '../server/context.ts';
import { anyObject } from '../server/schemas.ts';

type DemoFile = 'world' | 'life' | 'models' | 'operations';

/** "-8 18:06" is eight days ago, at 18:06 local time; "0" is today, "+30" lies ahead. */
export function timeOf(at: string): string {
  const [days = 0, hour = 0, minute = 0] = at.split(/[ :]/).map(Number);
  const time = new Date(now());
  time.setDate(time.getDate() + days);
  const exact = time.setHours(hour, minute, 0, 0);
  // What happened today has happened, however early the service starts.
  return timeText(days === 0 ? Math.min(exact, now()) : exact);
}

/** Returns the time as an ISO text. */
export const demoTime = v.pipe(v.string(), v.regex(/^[+-]?\d+ \d\d:\d\d$/), v.transform(timeOf));

/** Keep it in the record as it is; `say` picks the language when somebody asks. */
export const demoText = v.union([v.string(), v.object({ zh: v.string(), en: v.string() })]);

const Content = v.looseObject({ defaults: v.optional(v.record(v.string(), anyObject), {}) });

const contentOf = (file: DemoFile) =>
  v.parse(Content, JSON.parse(readFileSync(join(import.meta.dirname, `${file}.json`), 'utf8')));

function parse<Schema extends v.GenericSchema>(schema: Schema, value: unknown, place: string): v.InferOutput<Schema> {
  const result = v.safeParse(schema, value, { abortEarly: true });
  if (!result.success) throw new Error(`${place}: ${v.summarize(result.issues)}`);
  return result.output;
}

/** An entry of a file, as it stands. */
export const demoValue = <Schema extends v.GenericSchema>(file: DemoFile, name: string, schema: Schema) =>
  parse(schema, contentOf(file)[name], `${name} in ${file}.json`);

/** The rows of a list, each laid over the defaults that the file has for this list. */
export function demoList<Schema extends v.GenericSchema>(file: DemoFile, name: string, row: Schema) {
  const content = contentOf(file);
  const place = `${name} in ${file}.json`;
  const rows = parse(v.array(anyObject), content[name], place).map((each) => ({ ...content.defaults[name], ...each }));
  return parse(v.array(row), rows, place);
}
