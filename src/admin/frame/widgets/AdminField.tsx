import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { AdminInput, AdminTextArea } from './AdminInput.tsx';

interface AdminFieldProps {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  /** For several controls, or buttons: a label would hand its clicks to the first of them. */
  isGroup?: boolean;
  className?: string;
  children: ReactNode;
}

/** A label above a control, and a hint or an error beneath. */
export function AdminField({ label, hint, error, isGroup, className, children }: AdminFieldProps) {
  const [Box, Caption] = isGroup ? (['fieldset', 'legend'] as const) : (['label', 'span'] as const);
  return (
    <div className={mergeClassNames('min-w-0 space-y-1', className)}>
      <Box className="block min-w-0">
        <Caption className="mb-1.5 block text-xs font-medium">{label}</Caption>
        {children}
      </Box>
      {hint && <p className="text-2xs text-muted">{hint}</p>}
      {error && (
        <p role="alert" className="text-2xs text-destructive">
          {error}
        </p>
      )}
    </div>
  );
}

type AdminTextFieldProps = Omit<AdminFieldProps, 'children' | 'isGroup'> &
  Pick<
    ComponentProps<'input'>,
    'type' | 'placeholder' | 'disabled' | 'readOnly' | 'required' | 'maxLength' | 'autoFocus' | 'autoComplete'
  > & {
    value: string;
    onValueChange: (value: string) => void;
    onBlur?: () => void;
    /** Makes it a text area of so many lines. */
    rows?: number;
    testId?: string;
    controlClassName?: string;
  };

/** The usual field of a form: a label and a text. */
export function AdminTextField(props: AdminTextFieldProps) {
  const { label, hint, error, className, onValueChange, rows, type, testId, controlClassName, ...attributes } = props;
  const control = {
    ...attributes,
    'aria-invalid': error ? true : undefined,
    'data-testid': testId,
    className: controlClassName,
    onChange: (event: { target: { value: string } }) => onValueChange(event.target.value),
  };
  return (
    <AdminField label={label} hint={hint} error={error} className={className}>
      {rows ? <AdminTextArea rows={rows} {...control} /> : <AdminInput type={type} {...control} />}
    </AdminField>
  );
}
