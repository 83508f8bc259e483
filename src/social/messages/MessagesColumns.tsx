import { useRef, type ReactNode } from 'react';
import { useListWidth } from '#conversations/home/useListWidth.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';

interface MessagesColumnsProps {
  title: string;
  quickActions: ReactNode;
  list: ReactNode;
  /** What stands beside the list. */
  children: ReactNode;
}

/**
 * A list and what was chosen in it, side by side; the line between them can be dragged. A phone shows only the chosen
 * one, at the same place in the tree: what is typed or open in it survives the phone being turned.
 */
export function MessagesColumns({ title, quickActions, list, children }: MessagesColumnsProps) {
  const isDesktop = useIsDesktop();
  const row = useRef<HTMLDivElement>(null);
  const { width, startDrag } = useListWidth(row);
  return (
    <div ref={row} className="flex h-full overflow-hidden">
      {isDesktop && (
        <>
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
        </>
      )}
      <div className="min-w-0 flex-1 md:min-w-[390px]">{children}</div>
    </div>
  );
}
