import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#shell/ui/Select.tsx';
import { AdminButton } from './AdminButton.tsx';

/** To the primitive the empty text means "nothing chosen", so an option with that value goes by this one. */
export const ADMIN_SELECT_EMPTY_VALUE = '__admin_select_empty__';

export interface AdminSelectOption<Value extends string = string> {
  value: Value;
  label: ReactNode;
  disabled?: boolean;
}

/** Options that read as their values. */
export const plainOptions = (values: readonly string[]): AdminSelectOption[] =>
  values.map((value) => ({ value, label: value }));

interface AdminSelectProps<Value extends string> {
  value: string;
  onValueChange: (value: Value) => void;
  options: readonly AdminSelectOption<Value>[];
  /** Where the options come from, if they are fetched. Nothing can be chosen before they are there. */
  optionsQuery?: { isPending: boolean; isLoadingError: boolean; refetch: () => unknown };
  placeholder?: string;
  disabled?: boolean;
  testId?: string;
  className?: string;
  'aria-label'?: string;
}

const toItemValue = (value: string) => value || ADMIN_SELECT_EMPTY_VALUE;

/** As wide as its text; in an `AdminField`, as wide as the field. A value that no option has shows as it is. */
export function AdminSelect<Value extends string>(props: AdminSelectProps<Value>) {
  const { value, onValueChange, options, optionsQuery, placeholder, disabled, testId, className } = props;
  const chosen = options.find((option) => option.value === value);
  function choose(itemValue: string) {
    const option = options.find((candidate) => toItemValue(candidate.value) === itemValue);
    if (option) onValueChange(option.value);
  }
  if (optionsQuery?.isLoadingError) {
    const retryText = `${props['aria-label'] ?? ''}加载失败，重试`;
    return (
      <AdminButton
        variant="secondary"
        // In a field, its label alone would name the button.
        aria-label={retryText}
        onClick={() => optionsQuery.refetch()}
        className={mergeClassNames('[label>&]:w-full', className)}
      >
        {retryText}
      </AdminButton>
    );
  }
  const isLoading = optionsQuery?.isPending === true;
  const itemValue = chosen ? toItemValue(value) : '';
  return (
    <Select size="dense" value={isLoading ? undefined : itemValue} onValueChange={choose} disabled={disabled}>
      <SelectTrigger
        aria-label={props['aria-label']}
        data-testid={testId}
        className={mergeClassNames('w-auto max-w-full [label>&]:w-full', className)}
      >
        <SelectValue placeholder={isLoading ? '加载中...' : value || placeholder}>{chosen?.label}</SelectValue>
      </SelectTrigger>
      <SelectContent>
        {options.map((option) => (
          <SelectItem key={option.value} value={toItemValue(option.value)} disabled={option.disabled}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
