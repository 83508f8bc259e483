import { X } from 'lucide-react';
import { memo } from 'react';
import type { NotebookEntry } from '#core/api/notebook.ts';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { formatNotebookTimestamp } from '#shell/ui/times.ts';
import { truncateWithEllipsis } from './notebook.ts';

const PREVIEW_LENGTH = 80;
const PREVIEW_TAGS = 3;

const NOTEBOOK_ENTRY_TYPE_LABELS = new Map([
  ['diary', '日记'],
  ['reflection', '反思'],
  ['observation', '观察'],
  ['plan', '计划'],
  ['dream', '梦境'],
  ['note', '笔记'],
]);

const TypeChip = ({ entryType }: { entryType: string }) => (
  <span className="tag tag-soft tag-cyan tag-sm max-w-32 shrink-0 truncate empty:hidden">
    {NOTEBOOK_ENTRY_TYPE_LABELS.get(entryType) ?? entryType}
  </span>
);

interface NotebookEntryCardProps {
  entry: NotebookEntry;
  onSelect: (entry: NotebookEntry) => void;
}

export const NotebookEntryCard = memo(function NotebookEntryCard({ entry, onSelect }: NotebookEntryCardProps) {
  const tags = entry.tags.slice(0, PREVIEW_TAGS).map((tag) => `#${tag}`);
  const footnotes = entry.mood ? [entry.mood, ...tags] : tags;
  return (
    <button
      type="button"
      data-testid={`notebook-entry-${entry.id}`}
      onClick={() => onSelect(entry)}
      className="bg-surface hover:bg-raised/60 mb-2 block w-full space-y-2 rounded-2xl border p-4 text-left -outline-offset-2 transition-colors [contain-intrinsic-height:auto_96px] [content-visibility:auto]"
    >
      <span className="flex items-center gap-2">
        <TypeChip entryType={entry.entryType} />
        {entry.title && <span className="text-md truncate font-medium">{entry.title}</span>}
      </span>
      <span className="line-clamp-2 text-sm wrap-anywhere">{truncateWithEllipsis(entry.content, PREVIEW_LENGTH)}</span>
      {footnotes.length > 0 && (
        <span className="text-muted flex gap-3 text-xs *:truncate">
          {footnotes.map((footnote, index) => (
            <span key={index}>{footnote}</span>
          ))}
        </span>
      )}
    </button>
  );
});

interface NotebookEntrySheetProps {
  isOpen: boolean;
  onClose: () => void;
  entry: NotebookEntry | null;
}

export function NotebookEntrySheet({ isOpen, onClose, entry }: NotebookEntrySheetProps) {
  if (!entry) return null;
  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={onClose}
      aria-label={entry.title || 'TA的小本本'}
      desktopClassName="max-w-xl"
    >
      <div data-testid="notebook-detail-sheet" className="flex max-h-[85dvh] flex-col">
        <header className="flex items-center gap-3 border-b py-2 pr-3 pl-5">
          <TypeChip entryType={entry.entryType} />
          <span className="text-muted flex-1 text-xs tabular-nums">{formatNotebookTimestamp(entry.createdAt)}</span>
          <Button variant="ghost" size="icon" aria-label="关闭" data-testid="notebook-detail-close" onClick={onClose}>
            <X size={20} />
          </Button>
        </header>
        <div tabIndex={0} className="space-y-3 overflow-y-auto p-5 wrap-anywhere -outline-offset-2">
          {entry.title && <h2 className="text-lg">{entry.title}</h2>}
          {entry.mood && <p className="text-2sm text-muted">{entry.mood}</p>}
          <p className="text-md leading-relaxed whitespace-pre-wrap">{entry.content}</p>
          {entry.tags.length > 0 && (
            <ul className="flex flex-wrap gap-2 pt-1">
              {entry.tags.map((tag, index) => (
                <li key={index} className="bg-raised text-muted truncate rounded-full px-2.5 py-1 text-xs">
                  #{tag}
                </li>
              ))}
            </ul>
          )}
        </div>
      </div>
    </ResponsiveDialog>
  );
}
