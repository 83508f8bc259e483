import { useId, type ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { ResponsiveDialog } from './ResponsiveDialog.tsx';

export interface ConfirmDialogProps {
  isOpen: boolean;
  onClose: () => void;
  onConfirm: () => void;
  title: ReactNode;
  description: ReactNode;
  confirmLabel: ReactNode;
  cancelLabel: ReactNode;
  /** Why the last try has failed. */
  error?: ReactNode;
  confirmVariant?: 'default' | 'destructive';
  icon?: ReactNode;
  confirmTestId?: string;
  cancelTestId?: string;
  titleTestId?: string;
  descriptionTestId?: string;
}

/** Asks before a step that matters. The caller closes it; for a step that is a mutation, `ConfirmAction` does. */
export function ConfirmDialog({
  isOpen,
  onClose,
  onConfirm,
  confirmVariant = 'default',
  ...props
}: ConfirmDialogProps) {
  const descriptionId = useId();
  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={onClose}
      role="alertdialog"
      aria-describedby={descriptionId}
      mobileClassName="px-6 pt-4 pb-6"
      desktopClassName="p-6"
    >
      <span aria-hidden="true" className="bg-line mx-auto mb-4 block h-1.5 w-12 rounded-full md:hidden" />
      {props.icon && (
        <span
          className={`mb-4 grid size-12 place-items-center rounded-xl ${confirmVariant === 'destructive' ? 'bg-destructive-soft text-destructive' : 'bg-accent-soft text-accent'}`}
        >
          {props.icon}
        </span>
      )}
      <h2 data-testid={props.titleTestId} className="text-lg">
        {props.title}
      </h2>
      <p id={descriptionId} data-testid={props.descriptionTestId} className="text-muted mt-2 text-sm">
        {props.description}
      </p>
      {props.error && <FormError className="mt-4">{props.error}</FormError>}
      <div className="mt-6 grid gap-2 md:grid-cols-2 md:gap-3">
        <Button variant="secondary" data-testid={props.cancelTestId} onClick={onClose} className="max-md:order-2">
          {props.cancelLabel}
        </Button>
        <Button variant={confirmVariant} data-testid={props.confirmTestId} onClick={onConfirm}>
          {props.confirmLabel}
        </Button>
      </div>
    </ResponsiveDialog>
  );
}
