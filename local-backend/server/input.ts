import * as v from 'valibot';
import { isRecord, parseJson, type Loose } from './read.ts';
import { refuse } from './refusal.ts';

/** Returns what a client sent in the shape of a schema, or refuses it with a 400. */
export type Reader = <Schema extends v.GenericSchema>(schema: Schema) => v.InferOutput<Schema>;

export const MAX_JSON_BYTES = 2 * 1024 * 1024;
const MAX_FORM_BYTES = 50 * 1024 * 1024;
const MAX_FILE_NAME = 255;
/** Much here calls itself for each level. A record that is too deep for that would keep the service from starting. */
const MAX_DEPTH = 32;

function describe(issue: v.BaseIssue<unknown>): string {
  const field = v.getDotPath(issue) ?? 'The input';
  if (issue.input === undefined) return `${field} is missing.`;
  const rule = issue.kind === 'schema' ? [issue.expected] : [issue.type, issue.expected];
  return `${field} is not valid: expected ${rule.join(' ').trim()}.`;
}

/** A message given in the schema is the refusal's sentence; without one the sentence names the field. */
export const readerOf =
  (input: unknown): Reader =>
  (schema) => {
    const result = v.safeParse(schema, input, { abortEarly: true, message: '' });
    if (result.success) return result.output;
    const [issue] = result.issues;
    return refuse(400, 'INVALID_INPUT', issue.message || describe(issue));
  };

const isDeeperThan = (depth: number, value: unknown): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (depth === 0 || Object.values(value).some((inner) => isDeeperThan(depth - 1, inner)));

export function parseJsonObject(source: string): Loose {
  const value = parseJson(source);
  if (!isRecord(value)) return refuse(400, 'INVALID_INPUT', 'A JSON object was expected.');
  return isDeeperThan(MAX_DEPTH, value) ? refuse(400, 'INVALID_INPUT', 'The JSON is nested too deeply.') : value;
}

/**
 * The body of a request. Its bytes are counted, since a chunked request doesn't tell its length. The excess is read and
 * dropped: a client that is cut off while it sends never sees the refusal.
 */
async function readBlob(request: Request, limit: number, tooLarge: () => never): Promise<Blob> {
  const reader = request.body?.getReader();
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  while (reader) {
    const { done, value } = await reader.read().catch(() => refuse(400, 'INVALID_INPUT', 'The request broke off.'));
    if (done) break;
    size += value.length;
    if (size <= limit) chunks.push(value);
    else chunks.length = 0;
  }
  return size > limit ? tooLarge() : new Blob(chunks);
}

/** The JSON object of a request; empty when it has none. */
export async function readJson(request: Request): Promise<Loose> {
  if (!request.headers.get('Content-Type')?.startsWith('application/json')) return {};
  const body = await readBlob(request, MAX_JSON_BYTES, () => refuse(413, 'TOO_LARGE'));
  return body.size ? parseJsonObject(await body.text()) : {};
}

const refuseForm = () => refuse(400, 'INVALID_INPUT', 'A multipart form was expected.');

/** The files of a multipart form, at least one, and a reader for those of its other fields that are filled in. */
export async function readForm(request: Request): Promise<{ uploads: [File, ...File[]]; readFields: Reader }> {
  if (!request.headers.get('Content-Type')?.startsWith('multipart/form-data')) return refuseForm();
  const body = await readBlob(request, MAX_FORM_BYTES, () => refuse(413, 'FILE_TOO_LARGE', '文件太大了'));
  const form = await new Response(body, { headers: request.headers }).formData().catch(refuseForm);
  const [first, ...others] = [...form.values()].filter((value) => value instanceof File);
  if (!first) return refuse(400, 'FILE_MISSING', 'No file was sent.');
  if ([first, ...others].some(({ name }) => name.length > MAX_FILE_NAME)) refuse(400, 'INVALID_INPUT', '文件名太长了');
  const fields = [...form].filter(([, value]) => typeof value === 'string' && value);
  return { uploads: [first, ...others], readFields: readerOf(Object.fromEntries(fields)) };
}
