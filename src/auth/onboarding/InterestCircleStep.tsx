import { Check } from 'lucide-react';
import { toggled } from '../ChoiceButton.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import { INTEREST_CIRCLES } from './formOptions.ts';

interface ChoiceStepProps {
  value: readonly string[];
  onChange: (value: string[]) => void;
}

export const InterestCircleStep = ({ value: chosen, onChange }: ChoiceStepProps) => (
  <div data-testid="ob-step-interest-direction">
    <ScreenHeading title="你活跃在哪些圈子？" hint="可多选，帮助我们找到最合适的伙伴" />
    <div className="space-y-2">
      {INTEREST_CIRCLES.map(({ value, description, tint }, index) => {
        const isChosen = chosen.includes(value);
        return (
          <button
            key={value}
            type="button"
            aria-pressed={isChosen}
            data-testid={`ob-form-interest-${value}`}
            onClick={() => onChange(toggled(chosen, value))}
            className={`bg-surface relative isolate flex w-full items-center gap-3 overflow-hidden rounded-xl border px-4 py-1.5 text-left transition active:scale-98 ${isChosen ? 'border-accent' : 'hover:border-faint'}`}
          >
            {/* The row of tints fades towards its end; the words stay legible. */}
            <span
              aria-hidden="true"
              className={`absolute inset-0 -z-10 bg-linear-to-r ${tint}`}
              style={{ opacity: 1 - 0.04 * index }}
            />
            <span className="min-w-0 flex-1">
              <span className={`text-md block font-medium transition-colors ${isChosen ? 'text-accent' : ''}`}>
                {value}
              </span>
              <span className="text-2sm text-muted block">{description}</span>
            </span>
            <span
              aria-hidden="true"
              className={`bg-accent text-on-accent grid size-5 shrink-0 place-items-center rounded-full transition ${isChosen ? '' : 'scale-50 opacity-0'}`}
            >
              <Check className="size-3.5" strokeWidth={3} />
            </span>
          </button>
        );
      })}
    </div>
  </div>
);
