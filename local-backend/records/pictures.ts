import { readFile } from 'node:fs/promises';
import { refuse } from '../server/refusal.ts';
import { fileAt, files, fileUrl, pathOnDisk, storeFile } from './files.ts';

const parse = (address: string): URL | null => URL.parse(address, 'http://localhost');

/** A copy of a record in which each address, a field called "url" or "…Url", went through `change`. */
const withAddresses = <T>(record: T, change: (address: string) => string): T =>
  JSON.parse(JSON.stringify(record), (name, value: unknown) =>
    /url$/i.test(name) && typeof value === 'string' && value ? change(value) : value,
  ) as T;

/** Clients name a file of ours with the host of their page. It is kept without, so that it loads on every page. */
export const withoutHosts = <T>(record: T): T =>
  withAddresses(record, (address) => {
    const { pathname = '', search = '' } = parse(address) ?? {};
    const name = /^(?:\/api)?\/(?:files|uploads)\/([^/]+)$/.exec(pathname)?.[1];
    return name && files.get(name.split('.')[0])?.name === name ? `/files/${name}${search}` : address;
  });

/** Users show each other only pictures that were uploaded here: any other address would tell its owner who is reading. */
export function uploadedPicture(address: string): string {
  const url = parse(address);
  const file = url && fileAt(url);
  const isUsable = file && !file.isPrivate && file.mimeType.startsWith('image/');
  return isUsable ? fileUrl(file) : refuse(400, 'INVALID_INPUT', '图片已失效，请重新添加');
}

/** The same for a picture that is made public by this: a private one is copied. */
export async function publishedPicture(userId: string, address: string): Promise<string> {
  const url = parse(address);
  const file = url && fileAt(url);
  if (!file?.isPrivate || !file.mimeType.startsWith('image/')) return uploadedPicture(address);
  const copy = new File([await readFile(pathOnDisk(file))], file.originalName, { type: file.mimeType });
  return fileUrl(await storeFile(userId, copy, { groupKind: 'sticker' }));
}

/** The fields of a form with uploaded pictures alone, and those that the stored records show already. */
export function checkedPictures<T>(form: T, ...stored: unknown[]): T {
  const known = new Set<string>();
  withAddresses(stored, (address) => (known.add(address), address));
  return withAddresses(form, (address) => {
    const url = parse(address);
    const path = url && url.pathname.replace(/^\/api/, '') + url.search;
    return [address, path].find((each) => each && known.has(each)) ?? uploadedPicture(address);
  });
}
