import { ArrowLeft, Pause, Play } from 'lucide-react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import type { TakeoverConversation } from '#core/api/admin/takeover.ts';
import { keepFocus } from '#shell/ui/keepFocus.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { TakeoverChip } from './TakeoverChip.tsx';
import { takeoverCategoryLabel, takeoverChannelLabel } from './takeoverLabels.ts';

interface TakeoverControlBarProps {
  conversation: TakeoverConversation;
  selectedCharacterId: string | null;
  onCharacterChange: (characterId: string) => void;
  onToggleAi: () => void;
  isPausing: boolean;
  /** Offered on a narrow screen, where the conversation takes the place of the list. */
  onBack: () => void;
}

export function TakeoverControlBar({ conversation, isPausing, ...props }: TakeoverControlBarProps) {
  const { type, members, aiPaused, isUserOnline } = conversation;
  const StateIcon = aiPaused ? Pause : Play;
  return (
    <div data-testid="takeover-control-bar" className="flex flex-wrap items-center gap-2 border-b p-3">
      <AdminIconButton label="返回对话列表" icon={ArrowLeft} onClick={props.onBack} className="lg:hidden" />
      <AdminButton
        variant="secondary"
        data-testid="takeover-ai-toggle"
        disabled={isPausing}
        onMouseDown={keepFocus}
        onClick={props.onToggleAi}
        className={
          aiPaused ? 'border-warning/20 bg-warning-soft text-warning' : 'border-success/20 bg-success-soft text-success'
        }
      >
        {isPausing ? <Spinner /> : <StateIcon />}
        {aiPaused ? 'AI 已暂停' : 'AI 回复中'}
      </AdminButton>
      {type === 'group' && members.some(({ characterId }) => characterId !== props.selectedCharacterId) && (
        <AdminSelect
          aria-label="选择接管角色"
          placeholder="选择接管角色"
          testId="takeover-character-select"
          value={props.selectedCharacterId ?? ''}
          onValueChange={props.onCharacterChange}
          options={members.map(({ characterId, characterName }) => ({ value: characterId, label: characterName }))}
        />
      )}
      <span className="ml-auto flex gap-1">
        <TakeoverChip text={takeoverChannelLabel(conversation.channelType)} />
        <TakeoverChip text={takeoverCategoryLabel(conversation.sessionMode)} />
        <TakeoverChip text={isUserOnline ? '用户在线' : '用户离线'} tone={isUserOnline ? 'success' : 'default'} />
      </span>
    </div>
  );
}
