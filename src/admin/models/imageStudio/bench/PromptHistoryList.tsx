import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import type { ImagePromptHistoryEntry } from './promptHistory.ts';

interface PromptHistoryListProps {
  entries: ImagePromptHistoryEntry[];
  onChoose: (entry: ImagePromptHistoryEntry) => void;
}

export function PromptHistoryList({ entries, onChoose }: PromptHistoryListProps) {
  const [isOpen, setIsOpen] = useState(false);
  function choose(entry: ImagePromptHistoryEntry) {
    onChoose(entry);
    setIsOpen(false);
  }

  const row = (entry: ImagePromptHistoryEntry) => (
    <li key={entry.id}>
      <button
        type="button"
        onClick={() => choose(entry)}
        className="hover:bg-raised/60 block w-full px-3 py-2 text-left wrap-anywhere -outline-offset-2"
      >
        {entry.templateName && <span className="block truncate font-medium">{entry.templateName}</span>}
        <span className="line-clamp-2">{entry.prompt || '（使用模板 Prompt）'}</span>
        <span className="text-2xs text-muted block">
          {entry.aspectRatio} · {entry.model}
          {entry.n > 1 && ` · ×${entry.n}张`}
        </span>
      </button>
    </li>
  );
  return (
    <div className="space-y-1.5 text-xs">
      <div className="flex items-center justify-between gap-2 font-medium">
        Prompt 历史 & 预设
        <AdminButton variant="ghost" size="xs" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? '收起' : `展开 (${entries.length})`}
          <ChevronDown className={isOpen ? 'rotate-180' : undefined} />
        </AdminButton>
      </div>
      {isOpen && (
        <ul className="max-h-64 divide-y overflow-y-auto rounded-md border">
          {entries.map(row)}
          {entries.length === 0 && <li className="text-muted p-4 text-center">暂无历史记录</li>}
        </ul>
      )}
    </div>
  );
}
