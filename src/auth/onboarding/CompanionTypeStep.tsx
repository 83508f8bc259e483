import { ChoiceButton, toggled } from '../ChoiceButton.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import { COMPANION_TYPES } from './formOptions.ts';

interface CompanionTypeStepProps {
  value: readonly string[];
  onChange: (value: string[]) => void;
}

export const CompanionTypeStep = ({ value: chosen, onChange }: CompanionTypeStepProps) => (
  <div data-testid="ob-step-character-type">
    <ScreenHeading title="你想要什么气质的伙伴？" hint="可多选，找到最懂你的那个 TA" />
    <div className="grid grid-cols-2 gap-2.5">
      {COMPANION_TYPES.map((type) => (
        <ChoiceButton
          key={type}
          data-testid={`ob-form-character-type-${type}`}
          isChosen={chosen.includes(type)}
          onClick={() => onChange(toggled(chosen, type))}
        >
          {type}
        </ChoiceButton>
      ))}
    </div>
  </div>
);
