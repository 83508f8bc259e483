import { type ReactNode, useState } from 'react';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import type { InspectedMessage } from '#core/api/admin/inspector.ts';
import type { LlmTraceRecord } from '#core/api/admin/traces.ts';
import { NearEnd } from '#shell/ui/NearEnd.tsx';
import { ConversationMessageRow } from './ConversationMessageRow.tsx';

/** More than a screen holds. */
const BATCH_SIZE = 50;

interface ConversationMessageListProps {
  messages: readonly InspectedMessage[];
  tracesByMessage: ReadonlyMap<string, readonly LlmTraceRecord[]>;
  onOpenTrace: (traceId: string) => void;
  /** Stands below the last message. */
  children: ReactNode;
}

/** Opens at the latest messages. A chat may have thousands: the earlier ones are rendered as the reader nears them. */
export function ConversationMessageList(props: ConversationMessageListProps) {
  const { messages, tracesByMessage, onOpenTrace, children } = props;
  const [firstIndex, setFirstIndex] = useState(Math.max(0, messages.length - BATCH_SIZE));
  return (
    // A reversed column keeps its distance from the end, so rows added at the top move nothing. With scroll anchoring,
    // Chromium would jump to them.
    <div
      tabIndex={0}
      className="flex min-h-0 flex-col-reverse overflow-y-auto rounded-lg border [overflow-anchor:none]"
    >
      <div className="divide-y">
        {firstIndex > 0 && (
          // Reaches 200 px down into the list.
          <div className="pointer-events-none relative -mb-50 h-60">
            <NearEnd content={firstIndex} onNear={() => setFirstIndex(Math.max(0, firstIndex - BATCH_SIZE))} />
          </div>
        )}
        {messages.length > 0 ? (
          <ol className="divide-y">
            {messages.slice(firstIndex).map((message) => (
              <ConversationMessageRow
                key={message.id}
                message={message}
                traces={tracesByMessage.get(message.id)}
                onOpenTrace={onOpenTrace}
              />
            ))}
          </ol>
        ) : (
          <AdminEmptyState testId="admin-conv-messages-empty" title="这个会话暂无消息" className="border-0" />
        )}
        {children}
      </div>
    </div>
  );
}
