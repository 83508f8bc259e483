import { ChevronDown } from 'lucide-react';
import { type ComponentProps, useId } from 'react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormLabel } from '#shell/ui/FormLabel.tsx';
import { buildBirthDayOptions, type ScreenProps } from './campaign.ts';
import { BIRTH_HOUR_LABELS, type BirthHour } from './elements.ts';
import { buildBirthYearOptions } from './fortune.ts';
import { HourDial } from './HourDial.tsx';
import { ScreenHeading } from './ScreenHeading.tsx';

const months = Array.from({ length: 12 }, (_, index) => index + 1);
const hours = Object.entries(BIRTH_HOUR_LABELS) as [BirthHour, string][];
const clock = (hour: number) => `${String(hour % 24).padStart(2, '0')}:00`;

export function BirthScreen({ campaign: { store, changeBirth, goTo } }: ScreenProps) {
  const { birthYear, birthMonth, birthDay, birthHour } = useStore(store);
  return (
    <>
      <ScreenHeading
        label="第一步 · 出生时刻"
        title="你来到这个世界的时刻"
        hint="精确到时辰，推演越准确"
        className="mt-10"
      />
      <HourDial hour={birthHour} className="my-8 w-44" />
      <div className="mb-8 grid grid-cols-[4fr_3fr_3fr] gap-x-2.5 gap-y-5">
        <Choice
          label="出生年份"
          data-testid="birth-year"
          value={birthYear}
          onChange={(event) => changeBirth({ birthYear: event.target.value })}
        >
          {buildBirthYearOptions().options.map((year) => (
            <option key={year}>{year}</option>
          ))}
        </Choice>
        <Choice
          label="月"
          data-testid="birth-month"
          value={birthMonth}
          onChange={(event) => changeBirth({ birthMonth: event.target.value })}
        >
          <option value="">月</option>
          {months.map((month) => (
            <option key={month} value={month}>
              {month} 月
            </option>
          ))}
        </Choice>
        <Choice
          label="日"
          data-testid="birth-day"
          value={birthDay}
          onChange={(event) => changeBirth({ birthDay: event.target.value })}
        >
          <option value="">日</option>
          {buildBirthDayOptions(birthYear, birthMonth).map((day) => (
            <option key={day} value={day}>
              {day} 日
            </option>
          ))}
        </Choice>
        <Choice
          label="出生时辰"
          data-testid="birth-hour"
          value={birthHour}
          onChange={(event) => changeBirth({ birthHour: event.target.value as BirthHour | '' })}
          className="col-span-full"
        >
          <option value="">选择时辰</option>
          {hours.map(([key, label], index) => (
            <option key={key} value={key}>
              {`${label}时 (${clock(index * 2 + 23)}-${clock(index * 2 + 25)})`}
            </option>
          ))}
        </Choice>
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

interface ChoiceProps extends ComponentProps<'select'> {
  label: string;
}

function Choice({ label, className, ...props }: ChoiceProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('space-y-2', className)}>
      <FormLabel htmlFor={id} className="block">
        {label}
      </FormLabel>
      <span className="relative block">
        <select
          id={id}
          {...props}
          className={mergeClassNames(
            'ui-control h-12 w-full appearance-none rounded-xl pr-7 pl-3.5 text-base tabular-nums',
            !props.value && 'text-muted',
          )}
        />
        <ChevronDown aria-hidden="true" size={16} className="text-faint pointer-events-none absolute top-4 right-2.5" />
      </span>
    </div>
  );
}
