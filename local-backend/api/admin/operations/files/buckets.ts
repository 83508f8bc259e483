import { existsSync, mkdirSync, readdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { OssEntry } from '#core/api/admin/objectStorage.ts';
import { files, filesFolder, type StoredFile } from '../../../../records/files.ts';
import { itemView } from './bundles.ts';

// The files folder, seen as two buckets. Keys are made here from what is on disk: a prefix is only ever compared.

export const UPLOADS = 'uploads/';
const QUARANTINE = 'quarantine/';
const quarantineFolder = join(filesFolder, 'quarantine');

const namesIn = (folder: string): string[] =>
  existsSync(folder)
    ? readdirSync(folder, { withFileTypes: true })
        .filter((entry) => entry.isFile())
        .map(({ name }) => name)
    : [];

export const profileOf = (file: StoredFile | undefined) => (file?.isPrivate ? 'private' : 'public');

export interface StoredObject {
  key: string;
  path: string;
  file?: StoredFile;
}

/** An object without a record counts as public; what was quarantined is private. */
export function objectsIn(profile: string, prefix: string): StoredObject[] {
  const records = new Map(files.all().map((file) => [file.name, file]));
  const uploads = namesIn(filesFolder)
    .map((name) => ({ key: UPLOADS + name, path: join(filesFolder, name), file: records.get(name) }))
    .filter(({ file }) => profileOf(file) === profile);
  const quarantined = namesIn(quarantineFolder).map((name) => ({
    key: QUARANTINE + name,
    path: join(quarantineFolder, name),
  }));
  return [...uploads, ...(profile === 'private' ? quarantined : [])].filter(({ key }) => key.startsWith(prefix));
}

export const isOrphan = ({ key, file }: StoredObject): boolean => key.startsWith(UPLOADS) && !file;

export function quarantine({ key, path }: StoredObject): void {
  mkdirSync(quarantineFolder, { recursive: true });
  renameSync(path, join(quarantineFolder, key.slice(UPLOADS.length)));
}

export function objectView({ key, path, file }: StoredObject): OssEntry {
  const { size, mtime } = statSync(path);
  const item = file && itemView(file);
  return {
    name: key,
    isPrefix: false,
    size,
    lastModified: mtime.toISOString(),
    category: item?.category ?? 'other',
    previewUrl: item?.url ?? null,
  };
}
