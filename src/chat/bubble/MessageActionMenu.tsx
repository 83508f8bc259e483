import { CheckSquare, SmilePlus, Trash2, Undo2, type LucideIcon } from 'lucide-react';
import { useCallback } from 'react';
import { TtsButton } from '#chat/voice/TtsButton.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { AnchoredPopover } from '#shell/overlays/AnchoredPopover.tsx';
import { mountOnOpen } from '#shell/overlays/mountOnOpen.tsx';
import { MenuItem } from '#shell/overlays/PopoverMenu.tsx';
import { liftAboveSheet, markBubble, MENU_WIDTH_PX, placeMenu } from './menuPlacement.ts';

export interface MessageActionMenuProps {
  isOpen: boolean;
  onClose: () => void;
  anchorRect?: DOMRect | null;
  /** Stays marked and in view while the menu is open. */
  bubble?: HTMLElement | null;
  testIdPrefix?: string;
  onSelectMessages?: () => void;
  onRecall?: () => void;
  onCollectAsSticker?: () => void;
  onDelete?: () => void;
  isRecalling?: boolean;
  isDeleting?: boolean;
  /** With a text, the menu offers to read it aloud. */
  ttsMessageId?: string;
  ttsText?: string;
  ttsCharacterId?: string;
}

/** What can be done with a message; entries without a handler are left out. */
export const MessageActionMenu = mountOnOpen(function MessageActionMenu({
  isOpen,
  onClose,
  anchorRect,
  bubble,
  testIdPrefix = 'chat-msg-menu',
  isRecalling = false,
  isDeleting = false,
  ...props
}: MessageActionMenuProps) {
  const { chat } = useI18n();
  const isDesktop = useIsDesktop();
  const showBubble = useCallback(
    (content: HTMLElement | null) => {
      const sheet = content?.parentElement;
      if (!bubble || !sheet) return undefined;
      const unmark = markBubble(bubble);
      const lower = isDesktop ? undefined : liftAboveSheet(bubble, sheet);
      return () => {
        unmark();
        lower?.();
      };
    },
    [bubble, isDesktop],
  );
  const entry = (name: string, icon: LucideIcon, label: string, action: (() => void) | undefined, isBusy = false) =>
    action && (
      <MenuItem
        key={name}
        icon={icon}
        label={label}
        disabled={isBusy}
        testId={`${testIdPrefix}-${name}`}
        onClick={() => {
          action();
          onClose();
        }}
      />
    );
  const entries = [
    entry('select', CheckSquare, '多选', props.onSelectMessages),
    entry('recall', Undo2, isRecalling ? chat.recalling : chat.recall, props.onRecall, isRecalling),
    props.ttsMessageId && props.ttsText && (
      <TtsButton
        key="tts"
        variant="menu-item"
        messageId={props.ttsMessageId}
        text={props.ttsText}
        characterId={props.ttsCharacterId}
        onAction={onClose}
        data-testid={`${testIdPrefix}-tts`}
      />
    ),
    entry('collect-sticker', SmilePlus, chat.collect_as_sticker, props.onCollectAsSticker),
    entry('delete', Trash2, isDeleting ? chat.deleting : chat.delete, props.onDelete, isDeleting),
  ].filter(Boolean);
  return (
    <AnchoredPopover
      isOpen={isOpen}
      onClose={onClose}
      {...(anchorRect && placeMenu(anchorRect, bubble?.getBoundingClientRect() ?? anchorRect, entries.length))}
      widthPx={MENU_WIDTH_PX}
      backdropClassName="bg-overlay/15"
      aria-label={chat.open_more_actions}
      mobileClassName="p-3 shadow-lg"
      desktopClassName="p-1.5"
    >
      <div ref={showBubble}>{entries}</div>
    </AnchoredPopover>
  );
});
