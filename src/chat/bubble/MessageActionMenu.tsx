import { CheckSquare, SmilePlus, Trash2, Undo2, type LucideIcon } from 'lucide-react';
import { TtsButton } from '#chat/voice/TtsButton.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { AnchoredPopover } from '#shell/overlays/AnchoredPopover.tsx';
import { MenuItem } from '#shell/overlays/PopoverMenu.tsx';

export interface MessageActionMenuProps {
  isOpen: boolean;
  onClose: () => void;
  anchorRect?: DOMRect | null;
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

const ENTRY_PX = 40;
/** Around the entries, between menu and anchor, and to the edge of the window. */
const ROOM_PX = 44;

/** What can be done with a message; entries without a handler are left out. */
export function MessageActionMenu({
  isOpen,
  onClose,
  anchorRect,
  testIdPrefix = 'chat-msg-menu',
  isRecalling = false,
  isDeleting = false,
  ...props
}: MessageActionMenuProps) {
  const { chat } = useI18n();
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
  // The menu opens above its anchor: near the top of the window it needs one that stands lower.
  const top = Math.max(anchorRect?.top ?? 0, entries.length * ENTRY_PX + ROOM_PX);
  return (
    <AnchoredPopover
      isOpen={isOpen}
      onClose={onClose}
      anchorRect={anchorRect && { left: anchorRect.left, width: anchorRect.width, top }}
      widthPx={148}
      aria-label={chat.open_more_actions}
      mobileClassName="p-3"
      desktopClassName="p-1.5"
    >
      {entries}
    </AnchoredPopover>
  );
}
