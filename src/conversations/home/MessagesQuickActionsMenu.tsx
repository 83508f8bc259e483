import { CirclePlus, MessagesSquare, UserRoundPlus } from 'lucide-react';
import { useState, type MouseEvent } from 'react';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { MenuItem, PopoverMenu } from '#shell/overlays/PopoverMenu.tsx';
import { Button } from '#shell/ui/Button.tsx';

interface MessagesQuickActionsMenuProps {
  onCreateGroup: () => void;
  onAddFriendOrGroup: () => void;
}

/** The plus of the messages page. */
export function MessagesQuickActionsMenu({ onCreateGroup, onAddFriendOrGroup }: MessagesQuickActionsMenuProps) {
  const { chat } = useI18n();
  const [place, setPlace] = useState({ top: 0, right: 0 });
  const [isOpen, setIsOpen] = useState(false);

  const open = ({ currentTarget }: MouseEvent) => {
    const { bottom, right } = currentTarget.getBoundingClientRect();
    setPlace({ top: bottom + 6, right: window.innerWidth - right });
    setIsOpen(true);
  };
  const choose = (actionType: string, opened: string, action: () => void) => {
    setIsOpen(false);
    trackEvent('quick_action_clicked', { actionType });
    trackEvent(opened, { source: 'message_home' });
    action();
  };

  return (
    <>
      <Button
        variant="ghost"
        size="icon"
        aria-label={chat.quick_actions}
        aria-expanded={isOpen}
        data-testid="msg-home-quick-action-trigger"
        onClick={open}
      >
        <CirclePlus size={20} />
      </Button>
      <PopoverMenu
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        label={chat.quick_actions}
        testId="msg-home-quick-action-menu"
        place={place}
        className="w-55"
      >
        <MenuItem
          icon={MessagesSquare}
          label={chat.create_group}
          testId="msg-home-quick-action-create-group"
          onClick={() => choose('create-group', 'create_group_dialog_opened', onCreateGroup)}
        />
        <MenuItem
          icon={UserRoundPlus}
          label={chat.add_friend_or_group}
          testId="msg-home-quick-action-add-friend-group"
          onClick={() => choose('add-friend-group', 'add_friend_dialog_opened', onAddFriendOrGroup)}
        />
      </PopoverMenu>
    </>
  );
}
