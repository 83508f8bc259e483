import { useMutation } from '@tanstack/react-query';
import { Check, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { textBackground } from '#chat/bubble/textBackground.ts';
import { submitSalonPick } from '#core/api/onboarding.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import type { PresetCard, RichCardSelection, SystemRichCardItem } from '#core/messages/richCards.ts';
import { logger } from '#core/platform/logger.ts';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';

interface CharacterPresetCardGroupProps {
  cards: readonly SystemRichCardItem[];
  selection: RichCardSelection | undefined;
  testId?: string;
}

const idOf = (preset: PresetCard) => preset.presetId || preset.id;

/** Characters in a row, of whom the user picks those to talk with. */
export function CharacterPresetCardGroup({ cards, selection, testId }: CharacterPresetCardGroupProps) {
  const presets = cards.filter((card) => card.kind === 'character_preset');
  const [picked, setPicked] = useState<readonly string[]>([]);
  const submission = useMutation({ mutationFn: () => submitPick(selection?.selectionId ?? '', picked) });
  const { isPending, error, data: answer } = submission;

  const toggle = (id: string, position: number) => {
    trackEvent('preset_card_clicked', { presetId: id, position });
    setPicked(picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id]);
    submission.reset();
  };

  if (answer || selection?.status === 'submitted') {
    const chosen = answer ? picked : (selection?.selectedPresetIds ?? []);
    const known = answer?.selectedPresetNames ?? selection?.selectedPresetNames ?? [];
    const names = known.length ? known : presets.filter((p) => chosen.includes(idOf(p))).map(({ title }) => title);
    return (
      <div data-testid={testId ?? 'character-preset-card-group'}>
        <p
          data-testid="character-preset-card-group--submitted"
          className={`text-2sm mx-auto flex w-fit items-center gap-1.5 ${textBackground}`}
        >
          <CircleCheck size={16} aria-hidden="true" className="text-success shrink-0" />
          你已选择：{names.join('、') || '（无）'}
        </p>
      </div>
    );
  }

  return (
    <div data-testid={testId ?? 'character-preset-card-group'} className="grid w-fit max-w-full gap-2">
      <div className="flex snap-x snap-proximity scroll-px-1 gap-2 overflow-x-auto p-1">
        {presets.map((preset, position) => (
          <PresetButton
            key={preset.id}
            preset={preset}
            isSelected={picked.includes(idOf(preset))}
            disabled={isPending}
            onClick={() => toggle(idOf(preset), position)}
          />
        ))}
      </div>
      <div className={`flex flex-wrap items-center gap-x-3 gap-y-1 px-1 ${textBackground}`}>
        <p className="text-2sm text-muted">
          {picked.length ? `已选 ${picked.length} / ${presets.length}` : '可多选喜欢的角色'}
        </p>
        <p role="alert" className="text-2sm text-destructive flex-1 text-right">
          {error && messageOf(error, '提交失败，请稍后重试。')}
        </p>
        <Button
          size="sm"
          data-testid="character-preset-card-group-confirm"
          disabled={isPending || !picked.length}
          onClick={() => submission.mutate()}
        >
          {isPending ? '提交中…' : '确认选择'}
        </Button>
      </div>
    </div>
  );
}

async function submitPick(selectionId: string, selectedPresetIds: readonly string[]) {
  const { conversationId } = ChatRuntimeStore.getState();
  if (!conversationId) throw new Error('当前会话上下文丢失，请重新进入聊天再试。');
  try {
    return await submitSalonPick({ conversationId, selectionId, selectedPresetIds });
  } catch (error) {
    logger.error('[CharacterPresetCardGroup] submit failed', error);
    throw new Error('提交失败，请稍后重试', { cause: error });
  }
}

interface PresetButtonProps {
  preset: PresetCard;
  isSelected: boolean;
  disabled: boolean;
  onClick: () => void;
}

function PresetButton({ preset, isSelected, disabled, onClick }: PresetButtonProps) {
  const { slug, title, coverUrl, avatarUrl, description, tags } = preset;
  return (
    <button
      type="button"
      data-testid={`preset-card-${slug}`}
      data-selected={isSelected}
      aria-pressed={isSelected}
      disabled={disabled}
      onClick={onClick}
      className={mergeClassNames(
        'bg-surface relative flex w-[9.25rem] max-w-60 shrink-0 snap-start flex-col overflow-hidden rounded-2xl border text-left transition',
        isSelected && 'border-accent ring-accent ring-1',
      )}
    >
      <span className="bg-raised flex h-21 w-full items-center justify-center">
        {coverUrl ? (
          <CachedImage src={coverUrl} alt="" className="size-full object-cover" />
        ) : (
          <Avatar src={avatarUrl} name={title} size="lg" />
        )}
      </span>
      <span
        aria-hidden="true"
        className={mergeClassNames(
          'absolute top-2 right-2 grid size-6 place-items-center rounded-full border-2 border-white ring-1 ring-black/40',
          isSelected ? 'bg-accent text-on-accent' : 'bg-black/45 text-transparent',
        )}
      >
        <Check size={14} strokeWidth={3} />
      </span>
      <span className="grid w-full gap-1 p-2.5">
        <span className="truncate text-sm font-medium">{title}</span>
        <span className="text-muted line-clamp-2 h-[2lh] text-xs">{description}</span>
        <span className="flex h-[1.25rem] flex-wrap gap-1 overflow-hidden">
          {tags.slice(0, 2).map((tag) => (
            <span key={tag} className="tag tag-soft tag-sm">
              {tag}
            </span>
          ))}
        </span>
      </span>
    </button>
  );
}
