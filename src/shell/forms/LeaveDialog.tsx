import { FilePenLine } from 'lucide-react';
import { QuestionDialog } from '#shell/overlays/QuestionDialog.tsx';
import { Button } from '#shell/ui/Button.tsx';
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
export function LeaveDialog({ isPending, testIds, ...props }: LeaveDialogProps) {
  return (
    <QuestionDialog
      {...props}
      icon={<FilePenLine size={20} />}
      titleTestId={testIds.title}
      descriptionTestId={testIds.description}
      desktopClassName="max-w-md"
    >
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
          <Button variant="ghost" data-testid={testIds.cancel} disabled={isPending} onClick={props.onClose}>
            {props.cancelLabel}
          </Button>
        )}
      </div>
    </QuestionDialog>
  );
}
