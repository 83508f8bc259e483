import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { useConversationActions } from '#conversations/chat/useConversationActions.ts';
import type { MessageSearchHit } from '#core/api/conversations.ts';
import { ChatHistorySearchPanel } from './ChatHistorySearchPanel.tsx';
import { ConversationOptionsPanel, type ConversationOptionsPanelProps } from './ConversationOptionsPanel.tsx';
import { ensureMessageInCache } from './ensureMessageInCache.ts';
import { ReportConversationDialog } from './ReportConversationDialog.tsx';

/** What is the same in every conversation is done here. */
type Done = 'onOpenSearch' | 'onOpenReport' | 'onConversationMutedChange';
type WithoutDone<Props> = Props extends unknown ? Omit<Props, Done> : never;

type ConversationOptionsProps = WithoutDone<ConversationOptionsPanelProps> & {
  conversationId: string;
  actions: ReturnType<typeof useConversationActions>;
  /** The names of a group's members, by each id that a message may name. */
  memberNameMap?: ReadonlyMap<string, string>;
  agentName?: string;
  /** Shows a short message. */
  onNotice: (message: string) => void;
};

/** The options panel of a conversation, its search and its report dialog. */
export function ConversationOptions(props: ConversationOptionsProps) {
  const { conversationId, actions, memberNameMap, agentName, onNotice, ...options } = props;
  const { setMuted, report, focusMessage } = actions;
  const client = useQueryClient();
  const [opened, setOpened] = useState<'search' | 'report' | null>(null);
  const close = () => setOpened(null);

  const sendReport: typeof report.mutateAsync = async (fields) => {
    await report.mutateAsync(fields);
    close();
    onNotice('提交成功');
  };
  const showMessage = async (hit: MessageSearchHit, signal: AbortSignal) => {
    try {
      const messageId = await ensureMessageInCache(client, conversationId, hit, signal);
      if (signal.aborted) return;
      close();
      focusMessage(messageId);
    } catch {
      if (!signal.aborted) onNotice('无法定位到这条消息，请稍后再试');
    }
  };

  return (
    <>
      <ConversationOptionsPanel
        {...options}
        onOpenSearch={() => setOpened('search')}
        onOpenReport={() => setOpened('report')}
        onConversationMutedChange={setMuted}
      />
      <ChatHistorySearchPanel
        isOpen={opened === 'search'}
        onClose={close}
        conversationId={conversationId}
        memberNameMap={memberNameMap}
        agentName={agentName}
        onSelectResult={showMessage}
      />
      <ReportConversationDialog
        isOpen={opened === 'report'}
        onClose={close}
        conversationId={conversationId}
        agentName={options.title}
        isSubmitting={report.isPending}
        onSubmit={sendReport}
      />
    </>
  );
}
