import type { ReactNode } from 'react';
import { AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';

export const FormSpinner = () => (
  <div role="status" aria-label="加载中" className="text-muted grid place-items-center py-16">
    <Spinner />
  </div>
);

export const FormFacts = ({ children }: { children: ReactNode }) => (
  <div className="text-2xs text-muted space-y-1 border-t pt-4">{children}</div>
);

interface TextFieldsProps<Name extends string> {
  fields: readonly { name: Name; label: string; rows?: number; testId?: string }[];
  values: Partial<Record<NoInfer<Name>, string | null>>;
  onChange: (name: Name, text: string) => void;
}

export const TextFields = <Name extends string>({ fields, values, onChange }: TextFieldsProps<Name>) =>
  fields.map(({ name, ...field }) => (
    <AdminTextField key={name} {...field} value={values[name] ?? ''} onValueChange={(text) => onChange(name, text)} />
  ));

const OPTIONAL_PROMPTS = [
  { name: 'relationshipPrompt', label: '关系设定', rows: 3 },
  { name: 'speechStyleGuide', label: '语言风格', rows: 3 },
  { name: 'forbiddenBehaviors', label: '禁止行为', rows: 3 },
  { name: 'appearanceDescription', label: '外貌描述', rows: 3 },
  { name: 'firstMessageContent', label: '首条消息', rows: 3 },
] as const;

export type OptionalPrompt = (typeof OPTIONAL_PROMPTS)[number]['name'];

interface PromptFieldsProps extends Omit<TextFieldsProps<OptionalPrompt>, 'fields'> {
  setting: { label: string; value: string; onValueChange: (text: string) => void };
}

export const PromptFields = ({ setting, ...optional }: PromptFieldsProps) => (
  <AdminPanel isBare title="提示词">
    <AdminTextField {...setting} rows={6} />
    <TextFields fields={OPTIONAL_PROMPTS} {...optional} />
  </AdminPanel>
);
