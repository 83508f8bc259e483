import { Ellipsis, Pin, PinOff, Trash2, type LucideIcon } from 'lucide-react';
import { memo, useRef, useState, type MouseEvent, type PointerEvent, type RefObject } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { Conversation } from '#core/messages/types.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { usePresence } from '#shell/overlays/usePresence.ts';
import { keepFocus } from '#shell/ui/keepFocus.ts';
import { useLongPress } from '#shell/ui/useLongPress.ts';
import { ConversationRow, type ConversationRowProps } from './ConversationRow.tsx';
import { useRowSwipe } from './useRowSwipe.ts';

/** What can be done with a conversation of the list. */
export interface ConversationRowActions {
  onPointerDown: (conversation: Conversation) => void;
  onClick: (conversation: Conversation) => void;
  onSwipeOpenChange: (conversationId: string, isOpen: boolean) => void;
  onTogglePin: (conversationId: string) => void;
  onDelete: (conversation: Conversation) => void;
  onOpenMenu: (conversation: Conversation, position?: { x: number; y: number }) => void;
}

/** How long a row slides. */
const SWIPE_MS = 200;

interface SwipeableConversationRowProps extends ConversationRowProps {
  actions: RefObject<ConversationRowActions>;
  isSwipeOpen: boolean;
  /** Whether the Tab key stops here. */
  isTabStop: boolean;
}

/** A conversation to open, and behind it, swiped aside, what else can be done with it. */
export const SwipeableConversationRow = memo(function SwipeableConversationRow(props: SwipeableConversationRowProps) {
  const { actions, isSwipeOpen, isTabStop, ...row } = props;
  const { conversation, isSelected, isPinned, isTemporarySession } = row;
  const { id, name } = conversation;
  const { chat } = useI18n();
  const rowButton = useRef<HTMLButtonElement>(null);
  const [isMoving, setIsMoving] = useState(false);
  const hasActions = usePresence(isSwipeOpen || isMoving, SWIPE_MS);
  const testId = `msg-list-item-${id}`;
  const tabIndex = isTabStop ? 0 : -1;

  const setSwipeOpen = (isOpen: boolean) => actions.current.onSwipeOpenChange(id, isOpen);
  const activate = () => (isSwipeOpen ? setSwipeOpen(false) : actions.current.onClick(conversation));
  const startSwipe = useRowSwipe({
    isOpen: isSwipeOpen,
    onMovingChange: setIsMoving,
    onOpenChange: setSwipeOpen,
    onTap: activate,
  });
  const startLongPress = useLongPress(() => actions.current.onOpenMenu(conversation), { touchOnly: true });
  const handlePointerDown = (press: PointerEvent<HTMLElement>) => {
    actions.current.onPointerDown(conversation);
    if (!isTemporarySession) startSwipe(press);
    if (conversation.character) startLongPress(press);
  };
  const handleContextMenu = (event: MouseEvent) => {
    if (!conversation.character) return;
    event.preventDefault();
    // A long press of a finger asks for the menu in both ways.
    const isTouch = event.nativeEvent instanceof PointerEvent && event.nativeEvent.pointerType === 'touch';
    actions.current.onOpenMenu(conversation, isTouch ? undefined : { x: event.clientX, y: event.clientY });
  };
  const act = (action: () => void) => () => {
    action();
    setSwipeOpen(false);
    // The pressed button goes.
    rowButton.current?.focus({ preventScroll: true });
  };

  return (
    <div
      data-testid={`${testId}-swipe-root`}
      className={mergeClassNames('group relative isolate', hasActions && 'overflow-hidden rounded-lg')}
    >
      <div
        data-testid={`${testId}-swipe-surface`}
        onPointerDown={handlePointerDown}
        onContextMenu={handleContextMenu}
        className={mergeClassNames(
          'bg-surface relative z-1 transition-[translate] duration-200 ease-out select-none',
          !isTemporarySession && 'touch-pan-y',
          isSwipeOpen && '-translate-x-36',
        )}
      >
        <button
          ref={rowButton}
          type="button"
          data-testid={testId}
          tabIndex={tabIndex}
          aria-current={isSelected || undefined}
          // A click on the open chat leads nowhere: one types on in it.
          onMouseDown={isSelected ? keepFocus : undefined}
          onClick={activate}
          className={mergeClassNames(
            'hover:bg-raised/60 flex w-full items-center gap-3 rounded-lg px-3 py-2.5 text-left -outline-offset-2',
            isSelected && 'bg-raised hover:bg-raised',
            isTemporarySession && 'bg-accent-soft hover:bg-accent-soft',
          )}
        >
          <ConversationRow {...row} />
        </button>
        {!isTemporarySession && (
          <button
            type="button"
            tabIndex={tabIndex}
            aria-label={`${chat.open_more_actions} ${name}`}
            aria-expanded={isSwipeOpen}
            onClick={() => setSwipeOpen(!isSwipeOpen)}
            // The preview fades out before it.
            className="bg-raised text-muted hover:text-foreground before:to-raised pointer-events-none absolute right-2 bottom-2 grid h-6 w-8 place-items-center rounded-r-md opacity-0 group-hover:pointer-events-auto group-hover:opacity-100 before:absolute before:inset-y-0 before:right-full before:w-5 before:bg-linear-to-r before:from-transparent focus-visible:opacity-100"
          >
            <Ellipsis size={16} />
          </button>
        )}
      </div>
      {hasActions && (
        <div
          data-testid={`${testId}-swipe-actions`}
          inert={!isSwipeOpen}
          className="absolute inset-y-0 right-0 grid w-36 grid-cols-2"
        >
          <SwipeAction
            icon={isPinned ? PinOff : Pin}
            label={chat.pin}
            isPressed={isPinned}
            testId={`${testId}-action-pin`}
            onClick={act(() => actions.current.onTogglePin(id))}
            className="bg-accent-soft text-accent"
          />
          <SwipeAction
            icon={Trash2}
            label={chat.remove_from_list}
            testId={`${testId}-action-delete`}
            onClick={act(() => actions.current.onDelete(conversation))}
            className="bg-destructive text-on-state"
          />
        </div>
      )}
    </div>
  );
});

interface SwipeActionProps {
  icon: LucideIcon;
  label: string;
  isPressed?: boolean;
  testId: string;
  onClick: () => void;
  className: string;
}

const SwipeAction = ({ icon: Icon, label, isPressed, testId, onClick, className }: SwipeActionProps) => (
  <button
    type="button"
    data-testid={testId}
    aria-pressed={isPressed}
    onClick={onClick}
    className={mergeClassNames(
      'text-2xs flex flex-col items-center justify-center gap-0.5 font-medium -outline-offset-4 outline-current',
      className,
    )}
  >
    <Icon size={18} aria-hidden="true" />
    {label}
  </button>
);
