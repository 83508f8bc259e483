import { Folder } from 'lucide-react';
import { createElement, useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminPickList, AdminPickRow, AdminSplitView } from '#admin/frame/widgets/AdminSplitView.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { RefreshButton } from '#admin/frame/widgets/RefreshButton.tsx';
import type { OssEntry, OssLocation } from '#core/api/admin/objectStorage.ts';
import { safeHref } from '#core/lib/safeHref.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { formatFileSize } from '#shell/ui/fileSize.ts';
import { fileCategoryIcon, isImageCategory, OpenFileLink } from './fileParts.tsx';
import { BUCKETS, UPLOADS_PREFIX, useClearOssCache, useOssObjectList } from './storageQueries.ts';

const segmentsOf = (name: string) => name.split('/').filter(Boolean);

interface OssBrowserTabProps {
  seed: OssLocation | undefined;
  onReconcile: (location: OssLocation) => void;
}

export function OssBrowserTab({ seed, onReconcile }: OssBrowserTabProps) {
  const [{ profile, prefix }, setLocation] = useState(seed ?? { profile: 'public', prefix: '' });
  const [selected, setSelected] = useState<OssEntry | null>(null);
  const listing = useOssObjectList({ profile, prefix });
  const clearCache = useClearOssCache();
  const open = (directory: string) => setLocation({ profile, prefix: directory });
  function showBucket(chosen: string) {
    setLocation({ profile: chosen, prefix: '' });
    setSelected(null);
  }

  const row = (entry: OssEntry) => (
    <AdminPickRow key={entry.name} isChosen={entry.name === selected?.name} onChoose={() => setSelected(entry)}>
      {createElement(entry.isPrefix ? Folder : fileCategoryIcon(entry.category), {
        className: 'text-muted size-4 shrink-0',
      })}
      <span className="flex-1 truncate">{segmentsOf(entry.name).at(-1) ?? entry.name}</span>
      {!entry.isPrefix && <span className="text-muted shrink-0 tabular-nums">{formatFileSize(entry.size)}</span>}
    </AdminPickRow>
  );

  return (
    <>
      <AdminToolbar>
        <AdminSelect
          aria-label="选择 OSS bucket"
          options={BUCKETS.options}
          value={profile}
          onValueChange={showBucket}
        />
        <RefreshButton
          isFetching={listing.isFetching}
          disabled={clearCache.isPending || listing.isFetching}
          onClick={() => clearCache.mutate()}
        >
          强制刷新
        </RefreshButton>
        <AdminButton variant="secondary" onClick={() => onReconcile({ profile, prefix: prefix || UPLOADS_PREFIX })}>
          对账当前目录
        </AdminButton>
        <span className="text-2xs text-muted ml-auto">缓存 5 分钟</span>
      </AdminToolbar>
      <nav aria-label="路径" className="flex flex-wrap">
        <AdminButton variant="ghost" size="xs" onClick={() => open('')}>
          <Folder />
          根目录
        </AdminButton>
        {segmentsOf(prefix).map((segment, index, all) => (
          <AdminButton
            key={index}
            variant="ghost"
            size="xs"
            onClick={() => open(`${all.slice(0, index + 1).join('/')}/`)}
          >
            / {segment}
          </AdminButton>
        ))}
      </nav>
      <AdminSplitView
        wideList
        selectedKey={selected?.name}
        hint="选择目录或对象后，可在此处查看预览与交互操作。"
        list={
          <AdminQueryState
            query={listing}
            errorText={reasonOf(listing.error, '加载失败')}
            empty={<AdminEmptyState title="此目录为空" />}
          >
            {(entries) => <AdminPickList>{entries.map(row)}</AdminPickList>}
          </AdminQueryState>
        }
      >
        {selected && <EntryPreview entry={selected} onOpen={() => open(selected.name)} />}
      </AdminSplitView>
    </>
  );
}

function EntryPreview({ entry, onOpen }: { entry: OssEntry; onOpen: () => void }) {
  const name = <p className="font-mono wrap-anywhere">{entry.name}</p>;
  if (entry.isPrefix) {
    return (
      <AdminPanel title="目录" className="items-start text-xs">
        {name}
        <AdminButton variant="secondary" onClick={onOpen}>
          打开目录
        </AdminButton>
      </AdminPanel>
    );
  }
  const src = isImageCategory(entry.category) && safeHref(entry.previewUrl);
  return (
    <AdminPanel title="对象预览" className="items-start text-xs">
      {src ? (
        <CachedImage src={src} alt="" className="bg-page h-56 w-full rounded-md object-contain" />
      ) : (
        <p className="text-muted">当前对象不可直接预览</p>
      )}
      {name}
      <p className="text-muted tabular-nums">
        {formatFileSize(entry.size)} · {formatChineseDateTime(entry.lastModified, '目录')}
      </p>
      <OpenFileLink url={entry.previewUrl}>打开对象</OpenFileLink>
    </AdminPanel>
  );
}
