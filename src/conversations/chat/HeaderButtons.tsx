import { ChevronLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatBadgeCount } from '#core/messages/badges.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { BadgeDot } from '#shell/ui/BadgeDot.tsx';
import { useUnreadElsewhere } from '#shell/ui/badges.ts';
import { Button } from '#shell/ui/Button.tsx';
import { keepFocus } from '#shell/ui/keepFocus.ts';

interface HeaderButtonProps {
  testId: string;
  label: string;
  icon: ReactNode;
  onClick: () => void;
}

export const HeaderButton = ({ testId, label, icon, onClick }: HeaderButtonProps) => (
  <Button
    variant="ghost"
    size="icon"
    data-testid={testId}
    aria-label={label}
    title={label}
    onMouseDown={keepFocus}
    onClick={onClick}
  >
    {icon}
  </Button>
);

interface BackButtonProps {
  conversationId: string;
  testId: string;
  /** Instead of going back to the list. */
  onBack?: () => void;
}

/** On a phone: the way back to the list, and how much is unread there. */
export function BackButton({ conversationId, testId, onBack }: BackButtonProps) {
  const { layout } = useI18n();
  const navigation = useStackNavigation();
  const unread = useUnreadElsewhere(conversationId);
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={unread > 0 ? `${layout.go_back} ${formatBadgeCount(unread)}` : layout.go_back}
      data-testid={testId}
      onClick={onBack ?? (() => navigation.back({ fallbackPath: paths.messages }))}
      className="text-foreground relative -ml-2"
    >
      <ChevronLeft size={24} />
      <BadgeDot
        kind="count-dot"
        value={unread}
        data-testid="chat-header-back-unread-dot"
        // A high count grows to both sides: above the arrow, and short of the avatar.
        className="absolute -top-0.5 left-7.5 -translate-x-1/2"
      />
    </Button>
  );
}
