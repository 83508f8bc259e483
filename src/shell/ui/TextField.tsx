import { useId, type ComponentProps, type ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { FormLabel } from './FormLabel.tsx';
import { Input } from './Input.tsx';

interface TextFieldProps extends ComponentProps<'input'> {
  label: ReactNode;
  error?: ReactNode;
  errorTestId?: string;
  /** Stands under the field while there is no error. */
  hint?: ReactNode;
  /** Stands beside the field, a button that sends a code for instance. */
  beside?: ReactNode;
}

/** A text input with its label above and what is to be said about it below. */
export function TextField({ label, error, errorTestId, hint, beside, id, className, ...props }: TextFieldProps) {
  const ownId = useId();
  const fieldId = id ?? ownId;
  const noteId = `${fieldId}-note`;
  const note = error || hint;
  return (
    <div className={mergeClassNames('space-y-2', className)}>
      <FormLabel htmlFor={fieldId} className="block">
        {label}
      </FormLabel>
      <div className="flex flex-wrap gap-2">
        <Input
          id={fieldId}
          aria-invalid={error ? true : undefined}
          aria-describedby={note ? noteId : undefined}
          {...props}
          // With large text, what stands beside it moves below.
          className="flex-1 basis-[6em]"
        />
        {beside}
      </div>
      {note && (
        <p
          id={noteId}
          data-testid={error ? errorTestId : undefined}
          className={mergeClassNames('text-xs', error ? 'text-destructive' : 'text-muted')}
        >
          {note}
        </p>
      )}
    </div>
  );
}
