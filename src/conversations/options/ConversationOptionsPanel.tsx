import { Flag, LogOut, UserMinus } from 'lucide-react';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { ChatPanel, PanelHeader } from './ChatPanel.tsx';
import { GroupOptions, type GroupOptionsProps } from './GroupOptions.tsx';
import { CloseOptionsContext, OptionsPanelRow } from './OptionsPanelRow.tsx';
import { PrivateOptions, type PrivateOptionsProps } from './PrivateOptions.tsx';

interface CommonOptions {
  isOpen: boolean;
  onClose: () => void;
  /** The name of the character, person or group. */
  title: string;
  onOpenReport?: () => void;
  /** Given when something that the panel shows could not be loaded. */
  onRetry?: () => void;
}

type PrivateKind = { kind?: 'private'; onDeleteFriend?: () => void; isDeletingFriend?: boolean } & PrivateOptionsProps;
type GroupKind = { kind: 'group'; onLeaveGroup?: () => void; isLeavingGroup?: boolean } & GroupOptionsProps;
export type ConversationOptionsPanelProps = CommonOptions & (PrivateKind | GroupKind);

/**
 * Everything that can be done with a conversation. The panel does nothing itself: a row is there when its callback is
 * given, and one that leads elsewhere closes the panel first.
 */
export function ConversationOptionsPanel(props: ConversationOptionsPanelProps) {
  const { isOpen, onClose, title } = props;
  return (
    <ChatPanel isOpen={isOpen} onClose={onClose} className="w-[min(92vw,400px)]">
      <PanelHeader
        title={title}
        titleTestId="chat-options-title"
        description={props.kind === 'group' && <GroupNumber {...props.group} />}
        closeTestId="chat-options-close"
        onClose={onClose}
      />
      <CloseOptionsContext value={onClose}>
        <div className="flex min-h-0 flex-1 flex-col gap-6 overflow-y-auto overscroll-contain px-4 pt-5 pb-[calc(var(--page-safe-bottom)+12px)]">
          {props.onRetry && <ErrorCard title="部分内容加载失败" onRetry={props.onRetry} />}
          {props.kind === 'group' ? <GroupOptions {...props} /> : <PrivateOptions {...props} />}
          <SafetySection {...props} />
        </div>
      </CloseOptionsContext>
    </ChatPanel>
  );
}

const GroupNumber = ({ publicNumericId, isPublic }: GroupOptionsProps['group']) =>
  publicNumericId && (
    <>
      <span data-testid="chat-options-group-public-id">ID: {publicNumericId}</span>
      {' · '}
      <span data-testid="chat-options-group-searchable">{isPublic ? '公开' : '私密'}</span>
    </>
  );

function leaveTitle(isOwner = false, isLeaving = false): string {
  if (isLeaving) return isOwner ? '解散中...' : '退出中...';
  return isOwner ? '解散群聊' : '退出群聊';
}

function SafetySection({ onOpenReport, ...props }: ConversationOptionsPanelProps) {
  const isGroup = props.kind === 'group';
  const onLeaveGroup = isGroup ? props.onLeaveGroup : undefined;
  const onDeleteFriend = isGroup ? undefined : props.onDeleteFriend;
  if (!onLeaveGroup && !onOpenReport && !onDeleteFriend) return null;
  return (
    <ListSection title="安全" testId="chat-options-danger-section">
      {isGroup && onLeaveGroup && (
        <OptionsPanelRow
          danger
          icon={<LogOut />}
          title={leaveTitle(props.group.isGroupOwner, props.isLeavingGroup)}
          disabled={props.isLeavingGroup}
          testId="chat-options-leave-group"
          onClick={onLeaveGroup}
        />
      )}
      {onOpenReport && (
        <OptionsPanelRow
          danger
          icon={<Flag />}
          title={isGroup ? '投诉' : '问题举报'}
          subtitle="角色内容异常或不符合预期。"
          testId="chat-options-report-btn"
          onClick={onOpenReport}
        />
      )}
      {!isGroup && onDeleteFriend && (
        <OptionsPanelRow
          danger
          icon={<UserMinus />}
          title={props.isDeletingFriend ? '删除中...' : '删除好友'}
          disabled={props.isDeletingFriend}
          testId="chat-options-delete-friend"
          onClick={onDeleteFriend}
        />
      )}
    </ListSection>
  );
}
