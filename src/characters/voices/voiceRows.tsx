import { Check, Ellipsis, Plus } from 'lucide-react';
import type { VoicePreset } from '#core/api/voice.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Button } from '#shell/ui/Button.tsx';
import { PreviewIcon } from './PreviewIcon.tsx';
import type { VoicePreview } from './useVoicePreview.ts';
import { personalVoiceLabel, voiceAgeGroupLabel, voiceGenderLabel } from './voiceLabels.ts';

export interface VoiceRowProps {
  voice: VoicePreset;
  isSelected: boolean;
  preview: VoicePreview;
  onToggle: (voice: VoicePreset) => void;
}

const row = 'flex items-center gap-3 px-4 py-3';

export function VoicePresetRow(props: VoiceRowProps) {
  const { voice, isSelected, preview } = props;
  const chips = [voiceGenderLabel(voice.gender), voiceAgeGroupLabel(voice.ageGroup), voice.tags[0] ?? voice.category];
  return (
    <li data-testid={`voice-preset-row-${voice.voiceId}`} className={row}>
      <PreviewTrigger {...props} disabled={!preview.canPlay([voice])} />
      <div className="min-w-0 flex-1">
        <p className="text-md truncate font-medium">{voice.label}</p>
        <p className="mt-0.5 flex flex-wrap gap-1">
          {[...new Set(chips)].map((chip) => (
            <span key={chip} className="tag tag-soft tag-sm max-w-full truncate">
              {chip}
            </span>
          ))}
        </p>
      </div>
      <SelectToggle {...props} label={isSelected ? '移除音色' : '添加音色'} />
    </li>
  );
}

export function PersonalVoiceRow(props: VoiceRowProps) {
  const { voice, isSelected } = props;
  return (
    <li data-testid={`voice-personal-row-${voice.voiceId}`} className={row}>
      <PreviewTrigger {...props} />
      <div className="min-w-0 flex-1">
        <p className="text-md truncate font-medium">{voice.label}</p>
        <p className="text-muted text-xs tabular-nums">{personalVoiceLabel(voice.voiceId)}</p>
      </div>
      <SelectToggle {...props} label={isSelected ? '移除素材' : '添加素材'} />
      <Button
        variant="ghost"
        size="icon"
        aria-label={`更多操作：${voice.label}`}
        data-testid={`voice-personal-more-${voice.voiceId}`}
        className="-mx-2 size-9"
      >
        <Ellipsis size={20} />
      </Button>
    </li>
  );
}

function PreviewTrigger({ voice, preview, disabled }: VoiceRowProps & { disabled?: boolean }) {
  const phase = preview.phaseOf([voice]);
  const isIdle = phase === 'idle';
  return (
    <Button
      size="icon"
      aria-label={`${isIdle ? '试听' : '停止试听'}：${voice.label}`}
      data-testid={`voice-preview-trigger-${voice.voiceId}`}
      disabled={disabled}
      onClick={() => preview.toggle([voice])}
      className={mergeClassNames('rounded-full', isIdle && 'bg-raised text-foreground hover:bg-accent-soft')}
    >
      <PreviewIcon phase={phase} />
    </Button>
  );
}

const SelectToggle = ({ voice, isSelected, onToggle, label }: VoiceRowProps & { label: string }) => (
  <Button
    variant="ghost"
    size="icon"
    aria-label={`${label}：${voice.label}`}
    data-testid={`voice-select-trigger-${voice.voiceId}`}
    onClick={() => onToggle(voice)}
    className={mergeClassNames('size-9 rounded-full', isSelected ? 'bg-accent-soft text-accent' : 'border')}
  >
    {isSelected ? <Check size={16} strokeWidth={2.5} /> : <Plus size={16} />}
  </Button>
);
