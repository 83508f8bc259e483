import { useId, type ReactNode } from 'react';
import { AGE_RANGE_LABELS, GENDERS, type AgeRange } from '#auth/identityCard/cardData.ts';
import { ChoiceButton } from '../ChoiceButton.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import type { OnboardingFormDraft } from './formDraft.ts';

type PersonalInfo = OnboardingFormDraft['personalInfo'];

const genderLabels = { female: '女', male: '男', undisclosed: '保密' };
const ageRanges = Object.entries(AGE_RANGE_LABELS) as [AgeRange, string][];

interface PersonalInfoStepProps {
  value: PersonalInfo;
  onChange: (value: PersonalInfo) => void;
}

export const PersonalInfoStep = ({ value, onChange }: PersonalInfoStepProps) => (
  <div data-testid="ob-step-personal-info">
    <ScreenHeading title="关于你" hint="帮助我们为你推荐最合适的伙伴" />
    <Question title="你的性别">
      {GENDERS.map((gender) => (
        <ChoiceButton
          key={gender}
          data-testid={`ob-gender-${gender}`}
          isChosen={value.gender === gender}
          onClick={() => onChange({ ...value, gender })}
        >
          {genderLabels[gender]}
        </ChoiceButton>
      ))}
    </Question>
    <Question title="你的年龄段">
      {ageRanges.map(([ageRange, label]) => (
        <ChoiceButton
          key={ageRange}
          data-testid={`ob-age-${ageRange}`}
          isChosen={value.ageRange === ageRange}
          onClick={() => onChange({ ...value, ageRange })}
          className="tabular-nums"
        >
          {label}
        </ChoiceButton>
      ))}
    </Question>
  </div>
);

function Question({ title, children }: { title: string; children: ReactNode }) {
  const id = useId();
  return (
    <section role="group" aria-labelledby={id} className="mb-7">
      <h2 id={id} className="text-muted mb-3 text-sm font-medium">
        {title}
      </h2>
      <div className="grid grid-cols-3 gap-2.5">{children}</div>
    </section>
  );
}
