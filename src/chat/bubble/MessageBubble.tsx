import { Ellipsis, TriangleAlert } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { AvatarVariants } from '#core/media/types.ts';
import type { ChatMessage } from '#core/messages/types.ts';
import { parseToolApprovalRequest } from '#chat/cards/toolApproval.ts';
import { ToolApprovalCard } from '#chat/cards/ToolApprovalCard.tsx';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { MessageContent } from './MessageContent.tsx';
import { noticeGround, SystemMessage } from './SystemMessage.tsx';
import { useMenuRequest } from './useMenuRequest.ts';

export interface MessageBubbleProps {
  message: ChatMessage;
  avatar?: string | null;
  avatarVariants?: AvatarVariants | null;
  agentName?: string;
  userAvatar?: string | null;
  userAvatarVariants?: AvatarVariants | null;
  /** Without it the place of the picture stays empty. */
  showAvatar?: boolean;
  showName?: boolean;
  onAvatarClick?: () => void;
  onSenderNameClick?: () => void;
  agentTextVariant?: 'default' | 'light_novel';
  onRetrySend?: () => void;
  /** Without it the message has no menu. */
  onOpenMessageMenu?: (anchor: DOMRect) => void;
  /** The user wants to hear a character that has no voice of its own. */
  onVoiceNotPersonalized?: () => void;
  'data-testid'?: string;
  avatarTestId?: string;
  senderNameTestId?: string;
  offlineActionTestId?: string;
}

/** One message, drawn for the side that it comes from. */
export function MessageBubble(props: MessageBubbleProps) {
  const { message, 'data-testid': testId } = props;
  if (message.role === 'system') return <SystemMessage message={message} testId={testId} />;
  return message.role === 'user' ? <OwnMessage {...props} /> : <AgentMessage {...props} />;
}

const column = 'flex min-w-0 max-w-[calc(100%-5.5rem)] flex-col gap-1';
/** The bubble with what appears beside it. On a touch screen a resting finger opens the menu and selects no words. */
const body = 'group/bubble relative flex max-w-full flex-col gap-1.5 pointer-coarse:select-none';

function OwnMessage({ message, showAvatar = true, onRetrySend, onOpenMessageMenu, ...props }: MessageBubbleProps) {
  const { chat } = useI18n();
  const menuRequest = useMenuRequest(onOpenMessageMenu);
  if (message.recalled) {
    return (
      <div data-testid={props['data-testid']} className="group/bubble flex justify-center">
        <p {...menuRequest} className={`relative text-xs ${noticeGround}`}>
          {chat.message_recalled}
          <Beside side="right">{onOpenMessageMenu && <MenuButton onOpen={onOpenMessageMenu} />}</Beside>
        </p>
      </div>
    );
  }
  return (
    <div data-testid={props['data-testid']} className="flex justify-end gap-2">
      <div className={`items-end ${column}`}>
        <div {...menuRequest} className={`items-end ${body}`}>
          <MessageContent message={message} align="right" />
          <Beside side="left">
            {onOpenMessageMenu && <MenuButton onOpen={onOpenMessageMenu} />}
            <SendStatus status={message.sendStatus} onRetry={onRetrySend} />
          </Beside>
        </div>
      </div>
      {showAvatar ? (
        <Avatar src={props.userAvatar} variants={props.userAvatarVariants} name="我" />
      ) : (
        <span className="size-9 shrink-0" />
      )}
    </div>
  );
}

function AgentMessage({ message, agentName = '?', showAvatar = true, ...props }: MessageBubbleProps) {
  const { onOpenMessageMenu, onAvatarClick, onSenderNameClick } = props;
  const menuRequest = useMenuRequest(onOpenMessageMenu);
  return (
    <div data-testid={props['data-testid']} className="flex gap-2">
      {showAvatar ? (
        <MaybeButton testId={props.avatarTestId} onClick={onAvatarClick} className="size-9 shrink-0 rounded-full">
          <Avatar src={props.avatar} variants={props.avatarVariants} name={agentName} />
        </MaybeButton>
      ) : (
        <span className="size-9 shrink-0" />
      )}
      <div className={`items-start ${column}`}>
        {props.showName && (
          <MaybeButton
            testId={props.senderNameTestId}
            onClick={onSenderNameClick}
            className="text-2xs text-muted max-w-full truncate"
          >
            {agentName}
          </MaybeButton>
        )}
        <div {...menuRequest} className={`items-start ${body}`}>
          <MessageContent
            message={message}
            align="left"
            variant={props.agentTextVariant}
            offlineActionTestId={props.offlineActionTestId}
          />
          <Beside side="right">{onOpenMessageMenu && <MenuButton onOpen={onOpenMessageMenu} />}</Beside>
        </div>
        {message.toolCalls?.map(({ id, result }) => {
          const approval = parseToolApprovalRequest(result);
          return approval && <ToolApprovalCard key={id} approval={approval} />;
        })}
      </div>
    </div>
  );
}

interface MaybeButtonProps {
  onClick?: () => void;
  testId?: string;
  className: string;
  children: ReactNode;
}

const MaybeButton = ({ onClick, testId, className, children }: MaybeButtonProps) =>
  onClick ? (
    <button type="button" data-testid={testId} onClick={onClick} className={className}>
      {children}
    </button>
  ) : (
    <span data-testid={testId} className={className}>
      {children}
    </span>
  );

const Beside = ({ side, children }: { side: 'left' | 'right'; children: ReactNode }) => (
  <div
    className={mergeClassNames('absolute top-0 flex h-11 items-center', side === 'left' ? 'right-full' : 'left-full')}
  >
    {children}
  </div>
);

/** Shown to a mouse over the bubble and to the keyboard; fingers have the long press. */
const onDemand = 'opacity-0 transition-opacity group-hover/bubble:opacity-100 focus-visible:opacity-100';

function MenuButton({ onOpen }: { onOpen: (anchor: DOMRect) => void }) {
  const { chat } = useI18n();
  const open = ({ currentTarget }: MouseEvent) => onOpen(currentTarget.getBoundingClientRect());
  return (
    <button
      type="button"
      aria-label={chat.open_more_actions}
      aria-haspopup="dialog"
      onClick={open}
      className={`text-muted hover:text-foreground grid size-6 place-items-center rounded-full pointer-coarse:not-focus-visible:pointer-events-none ${onDemand}`}
    >
      <Ellipsis size={16} />
    </button>
  );
}

function SendStatus({ status, onRetry }: { status: ChatMessage['sendStatus']; onRetry?: () => void }) {
  const { chat } = useI18n();
  if (status === 'sending')
    return <Spinner data-testid="chat-msg-send-status-sending" aria-hidden="true" className="text-muted mx-1" />;
  if (status !== 'failed') return null;
  return (
    <button
      type="button"
      data-testid="chat-msg-send-status-failed"
      aria-label={chat.retry}
      onClick={onRetry}
      className="text-destructive grid size-6 place-items-center rounded-full"
    >
      <TriangleAlert size={16} />
    </button>
  );
}
