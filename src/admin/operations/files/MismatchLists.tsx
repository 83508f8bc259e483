import type { ReactNode } from 'react';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import type { Mismatches } from '#core/api/admin/objectStorage.ts';
import { formatFileSize } from '#shell/ui/fileSize.ts';
import { FileThumb } from './fileParts.tsx';

interface ObjectListProps {
  title: string;
  rows: { title: string; subtitle: string; category: string; url: string | null }[];
  action: ReactNode;
}

const ReconcileObjectList = ({ title, rows, action }: ObjectListProps) => (
  <AdminPanel title={`${title} · ${rows.length}`} actions={action} className="text-xs">
    <div tabIndex={rows.length ? 0 : undefined} className="max-h-80 space-y-2 overflow-y-auto">
      {!rows.length && <p className="text-muted">无</p>}
      {rows.map((row, index) => (
        <div key={index} className="flex items-center gap-2.5 wrap-anywhere">
          <FileThumb category={row.category} url={row.url} />
          <div className="min-w-0">
            <p>{row.title}</p>
            <p className="text-2xs text-muted">{row.subtitle}</p>
          </div>
        </div>
      ))}
    </div>
  </AdminPanel>
);

interface MismatchListsProps extends Mismatches {
  titlePrefix?: string;
  /** The buttons in the two headers. */
  storageAction: ReactNode;
  databaseAction: ReactNode;
}

/** What is only in the storage, beside what is only in the database. */
export const MismatchLists = ({
  ossOnly,
  dbOnly,
  titlePrefix = '',
  storageAction,
  databaseAction,
}: MismatchListsProps) => (
  <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-2">
    <ReconcileObjectList
      title={`${titlePrefix}仅 OSS 存在`}
      action={storageAction}
      rows={ossOnly.map(({ name, size, lastModified, category, previewUrl }) => ({
        title: name,
        subtitle: `${formatFileSize(size)} · ${formatChineseDateTime(lastModified)}`,
        category,
        url: previewUrl,
      }))}
    />
    <ReconcileObjectList
      title={`${titlePrefix}仅 DB 存在`}
      action={databaseAction}
      rows={dbOnly.map(({ originalName, path, status, mimeType, url }) => ({
        title: originalName,
        subtitle: `${path} · ${status}`,
        category: mimeType.startsWith('image/') ? 'image' : 'other',
        url,
      }))}
    />
  </div>
);
