import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useCallback, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import type { InspectedMessage } from '#core/api/admin/inspector.ts';
import type { LlmTraceRecord } from '#core/api/admin/traces.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { ConversationMessageRow } from './ConversationMessageRow.tsx';

const ASSUMED_ROW_HEIGHT_PX = 100;
const EXTRA_ROWS = 3;

interface ConversationMessageListProps {
  messages: readonly InspectedMessage[];
  tracesByMessage: ReadonlyMap<string, readonly LlmTraceRecord[]>;
  onOpenTrace: (traceId: string) => void;
  /** Stands below the last message. */
  children: ReactNode;
}

/** Opens at the latest message. Only the rows in view are in the page: a chat may have a hundred thousand messages. */
export function ConversationMessageList(props: ConversationMessageListProps) {
  const { messages, tracesByMessage, onOpenTrace, children } = props;
  const { length } = messages;
  const scroller = useRef<HTMLDivElement>(null);
  const [focusedId, setFocusedId] = useState('');
  const focusedIndex = messages.findIndex(({ id }) => id === focusedId);
  const virtualizer = useVirtualizer<HTMLDivElement, HTMLLIElement>({
    count: length,
    getItemKey: useCallback((index: number) => messages[index]?.id ?? index, [messages]),
    getScrollElement: () => scroller.current,
    // Roughly the end, so that the first render needn't begin with the oldest messages.
    initialOffset: length * ASSUMED_ROW_HEIGHT_PX,
    estimateSize: () => ASSUMED_ROW_HEIGHT_PX,
    overscan: EXTRA_ROWS,
    // Whoever writes a note may scroll away to read what was said before: its field stays in the page.
    rangeExtractor: useCallback(
      (range: Range) => {
        const indexes = new Set(defaultRangeExtractor(range));
        if (focusedIndex >= 0) indexes.add(focusedIndex);
        return [...indexes].toSorted((a, b) => a - b);
      },
      [focusedIndex],
    ),
  });
  const showLatest = useEffectEvent(() => virtualizer.scrollToIndex(length - 1, { align: 'end' }));
  useLayoutEffect(() => showLatest(), []);

  return (
    <div ref={scroller} tabIndex={0} className="min-h-0 divide-y overflow-y-auto rounded-lg border">
      {length > 0 ? (
        <ol className="relative" style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(({ index, start }) => {
            const message = messages[index];
            if (!message) return null;
            const { id } = message;
            return (
              <li
                key={id}
                ref={virtualizer.measureElement}
                data-index={index}
                data-testid={`admin-conv-msg-${id}`}
                aria-setsize={length}
                aria-posinset={index + 1}
                onFocus={() => setFocusedId(id)}
                className={mergeClassNames('absolute inset-x-0 top-0', index > 0 && 'border-t')}
                style={{ transform: `translateY(${start}px)` }}
              >
                <ConversationMessageRow message={message} traces={tracesByMessage.get(id)} onOpenTrace={onOpenTrace} />
              </li>
            );
          })}
        </ol>
      ) : (
        <AdminEmptyState testId="admin-conv-messages-empty" title="这个会话暂无消息" className="border-0" />
      )}
      {children}
    </div>
  );
}
