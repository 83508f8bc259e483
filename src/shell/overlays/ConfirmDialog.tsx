import type { ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';
import { isSecondPress } from '#shell/ui/isSecondPress.ts';
import { mountOnOpen } from './mountOnOpen.tsx';
import { QuestionDialog, type QuestionProps } from './QuestionDialog.tsx';

export interface ConfirmDialogProps extends QuestionProps {
  onConfirm: () => void;
  confirmLabel: ReactNode;
  cancelLabel: ReactNode;
  confirmVariant?: 'default' | 'destructive';
  confirmTestId?: string;
  cancelTestId?: string;
}

/** Asks before a step that matters. The caller closes it; for a step that is a mutation, `ConfirmAction` does. */
export const ConfirmDialog = mountOnOpen(({ onConfirm, confirmVariant = 'default', ...props }: ConfirmDialogProps) => (
  <QuestionDialog {...props} isDestructive={confirmVariant === 'destructive'}>
    <div className="mt-6 grid gap-2 md:grid-cols-2 md:gap-3">
      <Button variant="secondary" data-testid={props.cancelTestId} onClick={props.onClose} className="max-md:order-2">
        {props.cancelLabel}
      </Button>
      <Button
        variant={confirmVariant}
        data-testid={props.confirmTestId}
        onClick={(event) => !isSecondPress(event) && onConfirm()}
      >
        {props.confirmLabel}
      </Button>
    </div>
  </QuestionDialog>
));
