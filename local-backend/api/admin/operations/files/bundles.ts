import { existsSync, rmSync } from 'node:fs';
import * as v from 'valibot';
import type { FileBundle, FileBundleSummary, FileItem, LocalFileScanResult } from '#core/api/admin/files.ts';
import {
  bundleKeyOf,
  files,
  filesOfBundle,
  fileUrl,
  pathOnDisk,
  replaceFile,
  type StoredFile,
} from '../../../../records/files.ts';
import { timeText } from '../../../../server/context.ts';
import { readForm } from '../../../../server/input.ts';
import { groupBy, includesSearch, matchesFilter, sum } from '../../../../server/lists.ts';
import { limitParam } from '../../../../server/paging.ts';
import { refuse } from '../../../../server/refusal.ts';
import { staffRoutes } from '../../../../server/router.ts';
import { nonEmptyText, queryNumber } from '../../../../server/schemas.ts';
import { users } from '../../../../server/users.ts';

const optionalText = v.optional(v.string());

const Filters = v.object({
  q: optionalText,
  kind: optionalText,
  status: optionalText,
  storageType: optionalText,
  limit: limitParam(24),
  offset: v.optional(queryNumber, '0'),
});

const ItemChanges = v.object({
  originalName: v.optional(nonEmptyText('请填写文件名')),
  assetVariant: v.nullish(v.picklist(['original', 'tiny', 'small', 'medium'])),
  status: v.optional(v.picklist(['active', 'disabled'])),
  disabledReason: v.nullish(v.string()),
});

export function itemView(file: StoredFile): FileItem {
  // A file keeps its address when it is replaced or disabled; the console must not show a cached copy.
  const version = file.updatedAt && !file.isPrivate ? `?v=${Date.parse(file.updatedAt)}` : '';
  return {
    id: file.id,
    groupKey: bundleKeyOf(file),
    originalName: file.originalName,
    url: fileUrl(file) + version,
    category: file.mimeType === 'image/gif' ? 'animated' : (/^(image|audio|video)/.exec(file.mimeType)?.[0] ?? 'other'),
    mimeType: file.mimeType,
    size: file.size,
    status: file.isDisabled ? 'disabled' : 'active',
    disabledReason: file.disabledReason ?? null,
    assetVariant: file.variant ?? null,
  };
}

function bundleView(groupKey: string, members: readonly StoredFile[]): FileBundle {
  const [first = refuse(404, 'NOT_FOUND')] = members;
  const items = members.map(itemView);
  const active = items.filter(({ status }) => status === 'active');
  const statusWhenSomeAreOff = active.length ? 'partial' : 'disabled';
  return {
    groupKey,
    title: first.groupTitle ?? first.originalName,
    kind: first.groupKind ?? 'single',
    status: active.length === items.length ? 'active' : statusWhenSomeAreOff,
    itemCount: items.length,
    totalBytes: sum(items.map(({ size }) => size)),
    disabledCount: items.length - active.length,
    ownerId: first.ownerId,
    ownerEmail: users.get(first.ownerId)?.email ?? '',
    updatedAt:
      members
        .map((file) => file.updatedAt ?? file.createdAt)
        .toSorted()
        .at(-1) ?? '',
    previewItem: active[0] ?? null,
    items,
  };
}

const allBundles = () => [...groupBy(files.all(), bundleKeyOf)].map(([key, members]) => bundleView(key, members));

export const fileBundleRoutes = staffRoutes({
  'GET /v1/admin/files': ({ readQuery }): { items: FileBundle[]; total: number } => {
    const { q, kind, status, storageType, limit, offset } = readQuery(Filters);
    const found = allBundles()
      .filter(
        (bundle) =>
          matchesFilter(kind, bundle.kind) &&
          matchesFilter(status, bundle.status) &&
          matchesFilter(storageType, 'local'),
      )
      .filter(({ groupKey, title, items }) =>
        includesSearch(q, groupKey, title, ...items.map(({ originalName }) => originalName)),
      )
      .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt));
    return { items: found.slice(offset, offset + limit), total: found.length };
  },

  'GET /v1/admin/files/summary': (): FileBundleSummary => {
    const bundles = allBundles();
    const count = (wanted: string) => bundles.filter(({ status }) => status === wanted).length;
    return {
      totalBundles: bundles.length,
      totalFiles: sum(bundles.map(({ itemCount }) => itemCount)),
      totalBytes: sum(bundles.map(({ totalBytes }) => totalBytes)),
      byStatus: { active: count('active'), partial: count('partial'), disabled: count('disabled') },
    };
  },

  'GET /v1/admin/files/:groupKey': ({ params }): { file: FileBundle } => ({
    file: bundleView(params.groupKey, filesOfBundle(params.groupKey)),
  }),

  'PATCH /v1/admin/files/groups/:groupKey': ({ params, readBody }) => {
    const { title, kind } = readBody(v.object({ title: nonEmptyText('请填写条目标题'), kind: nonEmptyText() }));
    const { items } = bundleView(params.groupKey, filesOfBundle(params.groupKey));
    for (const { id } of items) files.patch(id, { groupTitle: title, groupKind: kind });
  },

  'PATCH /v1/admin/files/items/:id': ({ params, readBody }): { item: FileItem } => {
    const { assetVariant, status, ...texts } = readBody(ItemChanges);
    const changes = {
      ...texts,
      ...(assetVariant !== undefined && { variant: assetVariant ?? undefined }),
      ...(status && { isDisabled: status === 'disabled', updatedAt: timeText() }),
    };
    return { item: itemView(files.patch(params.id, changes)) };
  },

  'DELETE /v1/admin/files/items/:id': ({ params }) => {
    rmSync(pathOnDisk(files.need(params.id)), { force: true });
    files.delete(params.id);
  },

  'POST /v1/admin/files/items/:id/reupload': async ({ params, request }): Promise<{ item: FileItem }> => {
    const { uploads } = await readForm(request);
    return { item: itemView(await replaceFile(files.need(params.id), uploads[0])) };
  },

  'POST /v1/admin/files/local/scan': ({ readBody }): LocalFileScanResult => {
    const { dryRun } = readBody(v.object({ dryRun: v.boolean() }));
    const all = files.all();
    const missing = all.filter((file) => !existsSync(pathOnDisk(file)));
    if (!dryRun) for (const { id } of missing) files.delete(id);
    return {
      dryRun,
      scanned: all.length,
      existing: all.length - missing.length,
      missing: missing.map(({ id, originalName, name }) => ({ id, originalName, path: name })),
      deleted: dryRun ? 0 : missing.length,
    };
  },
});
