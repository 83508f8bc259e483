import { ContactRound } from 'lucide-react';
import type { Conversation } from '#core/messages/types.ts';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { Skeleton } from '#shell/ui/Skeleton.tsx';
import type { ContactSelection } from '#social/messages/contactSelection.ts';
import { CharacterContactDetail } from './CharacterContactDetail.tsx';
import { FriendContactDetail } from './FriendContactDetail.tsx';

interface ContactDetailPanelProps {
  selection?: ContactSelection;
  conversations: readonly Conversation[];
  isLoading: boolean;
  onClearSelection: () => void;
}

/** The chosen contact beside the contacts. */
export function ContactDetailPanel({ selection, conversations, isLoading, onClearSelection }: ContactDetailPanelProps) {
  const conversationId = selection && 'conversationId' in selection ? selection.conversationId : undefined;
  const conversation = conversations.find(({ id }) => id === conversationId);
  return (
    <div className="page-ambient h-full overflow-y-auto">
      <div className="mx-auto flex min-h-full max-w-2xl flex-col p-6">
        {!selection ? (
          <EmptyState
            icon={<ContactRound />}
            title="选择一个联系人查看资料"
            testId="msg-contacts-desktop-placeholder"
            className="my-auto"
          />
        ) : selection.kind !== 'real' ? (
          <CharacterContactDetail
            key={selection.characterId}
            selection={selection}
            conversation={conversation}
            onDeleted={onClearSelection}
          />
        ) : conversation ? (
          <FriendContactDetail key={conversation.id} conversation={conversation} onDeleted={onClearSelection} />
        ) : isLoading ? (
          <Skeleton height="h-72" className="rounded-2xl" />
        ) : (
          <EmptyState icon={<ContactRound />} title="联系人资料暂时不可用" className="my-auto" />
        )}
      </div>
    </div>
  );
}
