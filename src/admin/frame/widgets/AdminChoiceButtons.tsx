import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

export interface AdminChoice<Value> {
  value: Value;
  label: ReactNode;
  icon?: LucideIcon;
  testId?: string;
  disabled?: boolean;
}

interface ChoiceGroupProps<Value> {
  /** What is being chosen, for a screen reader. */
  label: string;
  choices: readonly AdminChoice<Value>[];
  disabled?: boolean;
  testId?: string;
  className?: string;
}

interface ChoiceButtonsProps<Value> extends ChoiceGroupProps<Value> {
  isChosen: (value: Value) => boolean;
  onPress: (value: Value) => void;
  buttonClassName: string;
}

function ChoiceButtons<Value extends string | number>(props: ChoiceButtonsProps<Value>) {
  const { label, choices, isChosen, onPress, disabled, testId, className, buttonClassName } = props;
  return (
    <div role="group" aria-label={label} data-testid={testId} className={className}>
      {choices.map(({ icon: Icon, ...choice }) => (
        <button
          key={choice.value}
          type="button"
          aria-pressed={isChosen(choice.value)}
          data-testid={choice.testId}
          disabled={disabled || choice.disabled}
          onClick={() => onPress(choice.value)}
          className={mergeClassNames(
            'text-muted hover:text-foreground inline-flex items-center justify-center gap-1.5 rounded-sm text-xs whitespace-nowrap transition-colors disabled:opacity-50',
            buttonClassName,
          )}
        >
          {Icon && <Icon className="size-3.5" />}
          {choice.label}
        </button>
      ))}
    </div>
  );
}

/** One of a few: a period, a mode, the tabs of a page. */
export function AdminChoiceButtons<Value extends string | number>({
  value,
  onChange,
  className,
  ...props
}: ChoiceGroupProps<Value> & { value: NoInfer<Value> | null; onChange: (value: NoInfer<Value>) => void }) {
  return (
    <ChoiceButtons
      {...props}
      isChosen={(choice) => choice === value}
      onPress={onChange}
      className={mergeClassNames('bg-raised inline-flex max-w-full flex-wrap rounded-md p-0.5', className)}
      buttonClassName="aria-pressed:bg-thumb aria-pressed:text-foreground min-h-7 grow px-2.5 aria-pressed:font-medium aria-pressed:shadow-sm"
    />
  );
}

/** Any of a few. */
export function AdminToggleChips<Value extends string | number>({
  values,
  onChange,
  className,
  ...props
}: ChoiceGroupProps<Value> & { values: readonly Value[]; onChange: (values: Value[], pressed: Value) => void }) {
  return (
    <ChoiceButtons
      {...props}
      isChosen={(choice) => values.includes(choice)}
      onPress={(choice) =>
        onChange(values.includes(choice) ? values.filter((v) => v !== choice) : [...values, choice], choice)
      }
      className={mergeClassNames('flex flex-wrap gap-1', className)}
      buttonClassName="aria-pressed:border-accent/40 aria-pressed:bg-accent-soft aria-pressed:text-accent min-h-6 border px-2 aria-pressed:font-medium"
    />
  );
}
