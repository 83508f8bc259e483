import { useRef, type ReactNode } from 'react';
import { useListWidth } from '#conversations/home/useListWidth.ts';

interface DesktopMessagesProps {
  title: string;
  quickActions: ReactNode;
  list: ReactNode;
  /** What stands beside the list. */
  children: ReactNode;
}

/** A list and what was chosen in it, side by side; the line between them can be dragged. */
export function DesktopMessages({ title, quickActions, list, children }: DesktopMessagesProps) {
  const row = useRef<HTMLDivElement>(null);
  const { width, startDrag } = useListWidth(row);
  return (
    <div ref={row} className="flex h-full overflow-hidden">
      <section className="bg-surface flex shrink-0 flex-col" style={{ width }}>
        <header className="flex h-16 shrink-0 items-center justify-between pr-3 pl-5">
          <h1 className="truncate text-base">{title}</h1>
          {quickActions}
        </header>
        <div className="min-h-0 flex-1">{list}</div>
      </section>
      <div
        onPointerDown={startDrag}
        data-testid="msg-list-resize-handle"
        // Over the list's edge, so that only its line takes room.
        className="relative z-10 -ml-[3px] w-1 shrink-0 cursor-col-resize touch-none border-r"
      />
      <div className="min-w-[390px] flex-1">{children}</div>
    </div>
  );
}
