import type { ReactNode, SubmitEvent } from 'react';
import { InertFields } from '#shell/forms/InertFields.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { Dialog } from './Dialog.tsx';
import { OverlayHeader } from './OverlayHeader.tsx';

interface DialogFormProps {
  title: ReactNode;
  description?: ReactNode;
  onClose: () => void;
  /** Called by the button and by Enter in a field, never while pending. The caller closes the dialog. */
  onSubmit: () => void;
  submitLabel: ReactNode;
  submitVariant?: 'default' | 'destructive';
  canSubmit?: boolean;
  isPending?: boolean;
  /** Stands on the button while pending, in place of the spinner and the label. */
  pendingLabel?: ReactNode;
  /** Without it a close button stands beside the title, and the submit button takes the whole width. */
  cancelLabel?: ReactNode;
  error?: ReactNode;
  titleTestId?: string;
  submitTestId?: string;
  /** Of the cancel button, or of the close button in its place. */
  cancelTestId?: string;
  errorTestId?: string;
  /** The fields. */
  children?: ReactNode;
}

interface FormDialogProps extends DialogFormProps {
  isOpen: boolean;
  testId?: string;
  /** For another width than 24 rem. */
  desktopClassName?: string;
}

/** A dialog that asks for something and sends it: title, fields, error line and buttons. */
export const FormDialog = ({ isOpen, testId, desktopClassName, ...form }: FormDialogProps) => (
  <Dialog isOpen={isOpen} onClose={form.onClose} data-testid={testId} desktopClassName={desktopClassName}>
    <DialogForm {...form} />
  </Dialog>
);

/** The inside of a `FormDialog`, for a component within a `Dialog` whose state is to start afresh at each opening. */
export function DialogForm({
  onClose,
  canSubmit = true,
  isPending = false,
  cancelLabel,
  error,
  children,
  ...props
}: DialogFormProps) {
  const isReady = canSubmit && !isPending;
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // React would hand it on to a form of the page that opened the dialog.
    event.stopPropagation();
    if (isReady) props.onSubmit();
  };
  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-5">
      <OverlayHeader
        title={props.title}
        titleTestId={props.titleTestId}
        description={props.description}
        closeTestId={props.cancelTestId}
        onClose={cancelLabel ? undefined : onClose}
      />
      <InertFields isInert={isPending}>{children}</InertFields>
      {error && <FormError data-testid={props.errorTestId}>{error}</FormError>}
      <div className="grid auto-cols-fr grid-flow-col gap-3">
        {cancelLabel && (
          <Button variant="secondary" data-testid={props.cancelTestId} onClick={onClose}>
            {cancelLabel}
          </Button>
        )}
        <Button type="submit" variant={props.submitVariant} data-testid={props.submitTestId} disabled={!isReady}>
          {isPending && !props.pendingLabel && <Spinner />}
          {(isPending && props.pendingLabel) || props.submitLabel}
        </Button>
      </div>
    </form>
  );
}
