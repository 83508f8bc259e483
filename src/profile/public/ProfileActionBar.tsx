import { MessageCircle, UserRoundPlus } from 'lucide-react';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import type { ProfileRelation } from './profileView.ts';

interface ProfileActionBarProps {
  relation: ProfileRelation;
  /** A friend request is on its way. */
  pending: boolean;
  onMessage: () => void;
  onAddFriend: () => void;
}

export function ProfileActionBar({ relation: { status }, pending, onMessage, onAddFriend }: ProfileActionBarProps) {
  const { character: texts } = useI18n();
  const addFriendLabels: Partial<Record<ProfileRelation['status'], string>> = {
    stranger: texts.btn_add_friend,
    incoming_pending: texts.btn_pending_incoming,
    outgoing_pending: texts.btn_pending_outgoing,
  };
  const addFriendLabel = addFriendLabels[status];
  return (
    <div data-testid="profile-action-bar" className="flex flex-wrap gap-3 *:flex-1 *:text-base">
      {addFriendLabel && (
        <Button
          variant="secondary"
          data-testid="profile-btn-add-friend"
          disabled={pending || status !== 'stranger'}
          onClick={onAddFriend}
        >
          {pending ? <Spinner size={20} /> : <UserRoundPlus size={20} />}
          {addFriendLabel}
        </Button>
      )}
      <Button data-testid="profile-btn-message" onClick={onMessage}>
        <MessageCircle size={20} />
        {texts.btn_send_message}
      </Button>
    </div>
  );
}
