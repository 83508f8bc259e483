import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { VoicePreset } from '#core/api/voice.ts';
import { Button } from '#shell/ui/Button.tsx';
import { Slider } from '#shell/ui/Slider.tsx';
import { PreviewIcon } from './PreviewIcon.tsx';
import type { VoicePreview } from './useVoicePreview.ts';
import { voiceAgeGroupLabel, voiceGenderLabel } from './voiceLabels.ts';
import { MAX_MIXED_VOICES, weightOf, type VoiceMixWeights } from './voicePreview.ts';

export interface VoiceEffects {
  pitch: number;
  speed: number;
}

interface VoiceMixProps {
  voices: readonly VoicePreset[];
  weights: VoiceMixWeights;
  effects: VoiceEffects;
  preview: VoicePreview;
  onWeightChange: (voiceId: string, weight: number) => void;
  onRemove: (voiceId: string) => void;
  onEffectsChange: (effects: VoiceEffects) => void;
}

const heading = 'text-muted flex justify-between px-4 pt-3.5 text-xs font-medium';

/** The selected voices with their weights, pitch and speed, and the button that plays them together. */
export function VoiceMix({ voices, weights, effects, preview, onEffectsChange, ...handlers }: VoiceMixProps) {
  if (voices.length === 0) {
    return <p className="text-2sm text-muted border-t px-4 py-8 text-center">从音色库添加一个声音吧</p>;
  }
  return (
    <div className="bg-surface divide-y overflow-hidden rounded-2xl border">
      <section>
        <h3 className={heading}>
          混合调整
          <span className="font-normal tabular-nums">{`已选 ${voices.length}/${MAX_MIXED_VOICES}`}</span>
        </h3>
        <ul className="grid grid-cols-1 pb-1 md:grid-cols-2">
          {voices.map((voice) => (
            <VoiceMixRow key={voice.voiceId} voice={voice} weight={weightOf(voice, weights)} {...handlers} />
          ))}
        </ul>
      </section>
      <section className="pb-2">
        <h3 className={heading}>效果调整</h3>
        <div className="mt-1.5 grid grid-cols-1 md:grid-cols-2">
          <EffectSlider
            label="音高"
            data-testid="voice-pitch-slider"
            min={-6}
            max={6}
            step={0.5}
            value={effects.pitch}
            valueText={String(effects.pitch)}
            onValueChange={(pitch) => onEffectsChange({ ...effects, pitch })}
          />
          <EffectSlider
            label="语速"
            data-testid="voice-speed-slider"
            min={0.5}
            max={1.5}
            step={0.05}
            value={effects.speed}
            valueText={effects.speed.toFixed(2)}
            onValueChange={(speed) => onEffectsChange({ ...effects, speed })}
          />
        </div>
      </section>
      <button
        type="button"
        data-testid="voice-preview-button"
        disabled={!preview.canPlay(voices)}
        onClick={() => preview.toggle(voices)}
        className="text-accent hover:bg-accent-soft flex min-h-12 w-full items-center justify-center gap-2 text-sm font-medium -outline-offset-2 transition-colors disabled:opacity-50"
      >
        <PreviewIcon phase={preview.phaseOf(voices)} />
        点击试听
      </button>
    </div>
  );
}

interface VoiceMixRowProps extends Pick<VoiceMixProps, 'onWeightChange' | 'onRemove'> {
  voice: VoicePreset;
  weight: number;
}

function VoiceMixRow({ voice, weight, onWeightChange, onRemove }: VoiceMixRowProps) {
  const { voiceId, label, gender, ageGroup, category } = voice;
  return (
    <li data-testid={`voice-mix-row-${voiceId}`} className="px-4 pt-3 pb-2">
      <div className="flex items-center gap-2">
        <span className="text-md truncate font-medium">{label}</span>
        <span className="text-muted min-w-0 flex-1 truncate text-xs">
          {[voiceGenderLabel(gender), voiceAgeGroupLabel(ageGroup), category].join(' · ')}
        </span>
        <Button
          variant="ghost"
          size="icon"
          aria-label={`移除音色：${label}`}
          data-testid={`voice-selected-remove-${voiceId}`}
          onClick={() => onRemove(voiceId)}
          className="-my-1 -mr-2 size-8"
        >
          <X size={16} />
        </Button>
      </div>
      <ValueSlider
        label={label}
        data-testid={`voice-blend-slider-${voiceId}`}
        min={1}
        max={100}
        step={1}
        value={weight}
        valueText={`${weight}%`}
        onValueChange={(next) => onWeightChange(voiceId, next)}
      />
    </li>
  );
}

const ValueSlider = (props: ComponentProps<typeof Slider>) => (
  <div className="flex flex-1 items-center gap-2">
    <Slider {...props} />
    <span className="text-2sm w-[3em] shrink-0 text-right tabular-nums">{props.valueText}</span>
  </div>
);

const EffectSlider = (props: ComponentProps<typeof Slider>) => (
  <div className="flex min-h-10 items-center gap-3 px-4">
    <span className="text-sm">{props.label}</span>
    <ValueSlider {...props} />
  </div>
);
