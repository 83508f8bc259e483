import { FilePenLine } from 'lucide-react';
import { useId } from 'react';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import type { LeaveDialogState } from './useLeaveGuard.ts';

interface LeaveDialogProps extends LeaveDialogState {
  title: string;
  description: string;
  saveLabel: string;
  savingLabel: string;
  discardLabel: string;
  /** Without it the dialog is closed only from outside. */
  cancelLabel?: string;
  testIds: Partial<Record<'title' | 'description' | 'save' | 'discard' | 'cancel', string>>;
}

/** The question of `useLeaveGuard`. */
export function LeaveDialog({ isOpen, isPending, error, onClose, testIds, ...props }: LeaveDialogProps) {
  const descriptionId = useId();
  return (
    <ResponsiveDialog
      isOpen={isOpen}
      onClose={onClose}
      role="alertdialog"
      aria-describedby={descriptionId}
      mobileClassName="px-6 pt-4 pb-6"
      desktopClassName="max-w-md p-6"
    >
      <span aria-hidden="true" className="bg-line mx-auto mb-4 block h-1.5 w-12 rounded-full md:hidden" />
      <span className="bg-accent-soft text-accent mb-4 grid size-12 place-items-center rounded-xl">
        <FilePenLine size={20} />
      </span>
      <h2 data-testid={testIds.title} className="text-lg">
        {props.title}
      </h2>
      <p id={descriptionId} data-testid={testIds.description} className="text-muted mt-2 text-sm">
        {props.description}
      </p>
      {error && <FormError className="mt-4">{error}</FormError>}
      <div className="mt-6 grid gap-2">
        <Button data-testid={testIds.save} disabled={isPending} onClick={props.onSaveAndLeave}>
          {isPending ? props.savingLabel : props.saveLabel}
        </Button>
        <Button
          variant="secondary"
          data-testid={testIds.discard}
          disabled={isPending}
          onClick={props.onDiscardAndLeave}
        >
          {props.discardLabel}
        </Button>
        {props.cancelLabel && (
          <Button variant="ghost" data-testid={testIds.cancel} disabled={isPending} onClick={onClose}>
            {props.cancelLabel}
          </Button>
        )}
      </div>
    </ResponsiveDialog>
  );
}
