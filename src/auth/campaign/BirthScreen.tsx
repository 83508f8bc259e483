import { useId } from 'react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormLabel } from '#shell/ui/FormLabel.tsx';
import { NativeSelect } from '#shell/ui/NativeSelect.tsx';
import { ScreenHeading } from '../ScreenHeading.tsx';
import { buildBirthDayOptions, type ScreenProps } from './campaign.ts';
import { BIRTH_HOUR_LABELS, type BirthHour } from './elements.ts';
import { buildBirthYearOptions } from './fortune.ts';
import { HourDial } from './HourDial.tsx';

/** Pairs of value and text. */
type Options = readonly (readonly [value: string | number, text: string | number])[];

const clock = (hour: number) => `${String(hour % 24).padStart(2, '0')}:00`;

const years: Options = buildBirthYearOptions().options.map((year) => [year, year]);
const months: Options = Array.from({ length: 12 }, (_, index) => [index + 1, `${index + 1} 月`]);
const hours: Options = Object.entries(BIRTH_HOUR_LABELS).map(([key, label], index) => [
  key,
  `${label}时 (${clock(index * 2 + 23)}-${clock(index * 2 + 25)})`,
]);

export function BirthScreen({ campaign: { store, changeBirth, goTo } }: ScreenProps) {
  const { birthYear, birthMonth, birthDay, birthHour } = useStore(store);
  const days: Options = buildBirthDayOptions(birthYear, birthMonth).map((day) => [day, `${day} 日`]);
  return (
    <>
      <ScreenHeading
        label="第一步 · 出生时刻"
        title="你来到这个世界的时刻"
        hint="精确到时辰，推演越准确"
        className="theme-font-serif pt-10 pb-8"
      />
      <HourDial hour={birthHour} className="mb-8 w-44" />
      <div className="mb-8 grid grid-cols-[4fr_3fr_3fr] gap-x-2.5 gap-y-5">
        <Choice
          label="出生年份"
          testId="birth-year"
          value={birthYear}
          onChange={(year) => changeBirth({ birthYear: year })}
          options={years}
        />
        <Choice
          label="月"
          testId="birth-month"
          value={birthMonth}
          onChange={(month) => changeBirth({ birthMonth: month })}
          options={[['', '月'], ...months]}
        />
        <Choice
          label="日"
          testId="birth-day"
          value={birthDay}
          onChange={(day) => changeBirth({ birthDay: day })}
          options={[['', '日'], ...days]}
        />
        <Choice
          label="出生时辰"
          testId="birth-hour"
          value={birthHour}
          onChange={(hour) => changeBirth({ birthHour: hour as BirthHour | '' })}
          options={[['', '选择时辰'], ...hours]}
          className="col-span-full"
        />
      </div>
      <Button
        size="lg"
        data-testid="birth-next"
        disabled={!birthMonth || !birthDay || !birthHour}
        onClick={() => goTo('mbti')}
        className="mt-auto w-full"
      >
        下一步
      </Button>
    </>
  );
}

interface ChoiceProps {
  label: string;
  testId: string;
  value: string;
  onChange: (value: string) => void;
  options: Options;
  className?: string;
}

function Choice({ label, testId, value, onChange, options, className }: ChoiceProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('space-y-2', className)}>
      <FormLabel htmlFor={id} className="block">
        {label}
      </FormLabel>
      <NativeSelect
        id={id}
        data-testid={testId}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        fieldClassName={mergeClassNames('h-12 rounded-xl text-base tabular-nums', !value && 'text-muted')}
      >
        {options.map(([key, text]) => (
          <option key={key} value={key}>
            {text}
          </option>
        ))}
      </NativeSelect>
    </div>
  );
}
