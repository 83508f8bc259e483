import type { ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';
import { TextArea } from '#shell/ui/TextArea.tsx';
import type { MockFlow, MockText } from './mockFlow.ts';

export interface StepProps {
  flow: MockFlow;
}

interface CreateIaMockSectionProps {
  title: string;
  hint?: string;
  action?: ReactNode;
  children: ReactNode;
}

export const CreateIaMockSection = ({ title, hint, action, children }: CreateIaMockSectionProps) => (
  <section className="bg-surface flex flex-col gap-5 rounded-2xl border p-4">
    <header className="flex items-start justify-between gap-3">
      <div>
        <h2 className="text-base">{title}</h2>
        {hint && <p className="text-2sm text-muted mt-1">{hint}</p>}
      </div>
      {action}
    </header>
    {children}
  </section>
);

interface MockFieldProps extends StepProps {
  name: MockText;
  label: string;
  placeholder: string;
  /** Where the section's title says it already. */
  isLabelHidden?: boolean;
}

export const MockField = ({ flow, name, label, placeholder, isLabelHidden }: MockFieldProps) => (
  <label className="flex flex-col gap-2">
    <span className={isLabelHidden ? 'sr-only' : 'text-sm font-medium'}>{label}</span>
    <TextArea
      rows={3}
      placeholder={placeholder}
      value={flow.values[name]}
      onChange={({ target }) => flow.update({ [name]: target.value })}
    />
  </label>
);

interface ChipsProps<Chip> {
  title: string;
  chips: readonly Chip[];
  onChoose: (chip: Chip) => void;
}

export function Chips<Chip extends { id: string; icon: string; name: string }>(props: ChipsProps<Chip>) {
  return (
    <div>
      <h3 className="text-muted mb-2 text-xs font-medium">{props.title}</h3>
      <div className="flex flex-wrap gap-2">
        {props.chips.map((chip) => (
          <Button key={chip.id} variant="secondary" size="sm" onClick={() => props.onChoose(chip)}>
            {chip.icon} {chip.name}
          </Button>
        ))}
      </div>
    </div>
  );
}

export const Actions = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap gap-3 *:grow">{children}</div>
);
