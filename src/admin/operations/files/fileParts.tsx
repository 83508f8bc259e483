import { ExternalLink, File as FileIcon, ImageIcon, Music, Upload, Video } from 'lucide-react';
import { createElement, type ReactNode, useRef } from 'react';
import { AdminButton, type AdminButtonProps } from '#admin/frame/widgets/AdminButton.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { oneOf } from '#core/lib/read.ts';
import { safeHref } from '#core/lib/safeHref.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { FileInput } from '#shell/ui/FileInput.tsx';

export const FILE_BUNDLE_KINDS = labelTable({
  single: '单文件',
  avatar: '头像组',
  gallery: '图集',
  document: '文档',
  audio: '音频',
  video: '视频',
  archive: '压缩包',
  other: '其他',
});

const categoryIcons = new Map([
  ['image', ImageIcon],
  ['animated', ImageIcon],
  ['audio', Music],
  ['video', Video],
]);

export const fileCategoryIcon = (category = '') => categoryIcons.get(category) ?? FileIcon;

export const isImageCategory = (category = '') => fileCategoryIcon(category) === ImageIcon;

export function FileThumb({ category, url }: { category?: string; url?: string | null }) {
  const src = isImageCategory(category) && safeHref(url);
  return (
    <span className="bg-raised text-muted grid size-10 shrink-0 place-items-center overflow-hidden rounded-md">
      {src ? (
        <CachedImage src={src} alt="" loading="lazy" className="size-full min-h-0 object-cover" />
      ) : (
        createElement(fileCategoryIcon(category), { size: 16 })
      )}
    </span>
  );
}

const statuses = labelTable({
  active: ['活跃', 'success'],
  partial: ['部分禁用', 'warning'],
  disabled: ['已禁用', 'destructive'],
});

export const FileStatusBadge = ({ status }: { status: string }) => (
  <statuses.Badge value={oneOf(['active', 'partial'], status, 'disabled')} />
);

export const OpenFileLink = ({ url, children }: { url: string | null; children: ReactNode }) =>
  safeHref(url) && (
    <AdminButton asChild variant="ghost" size="xs">
      <a href={safeHref(url)} target="_blank" rel="noreferrer">
        <ExternalLink />
        {children}
      </a>
    </AdminButton>
  );

export function PickFilesButton({
  onFiles,
  multiple,
  ...button
}: AdminButtonProps & { onFiles: (files: File[]) => void; multiple?: boolean }) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <AdminButton {...button} onClick={() => input.current?.click()}>
        <Upload />
        {button.children}
      </AdminButton>
      <FileInput ref={input} multiple={multiple} onFiles={onFiles} />
    </>
  );
}
