import { X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type SubmitEvent, useId } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { FormScope } from '#shell/forms/FormScope.tsx';
import { InertFields } from '#shell/forms/InertFields.tsx';
import { confirmLeave } from '#shell/forms/unsavedForms.ts';
import { CenterModal } from '#shell/overlays/CenterModal.tsx';
import { isComposing } from '#shell/ui/isComposing.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { AdminButton, type AdminButtonProps } from './AdminButton.tsx';
import { AdminIconButton } from './AdminIconButton.tsx';
import { AdminErrorState } from './AdminStates.tsx';

interface AdminDialogProps {
  isOpen: boolean;
  onClose: () => void;
  title: ReactNode;
  description?: ReactNode;
  /** False: only its own buttons close it, neither Escape nor a click beside it. */
  isDismissible?: boolean;
  testId?: string;
  titleTestId?: string;
  closeTestId?: string;
  /** For another width than 28 rem. */
  className?: string;
  children: ReactNode;
}

/** A centred dialog at the console's density. Its content remounts each time it opens. */
export const AdminDialog = ({
  title,
  description,
  testId,
  titleTestId,
  closeTestId,
  className,
  children,
  ...modal
}: AdminDialogProps) => {
  const formScope = useId();
  const close = () => confirmLeave(formScope, modal.onClose);
  return (
    <CenterModal
      {...modal}
      onClose={close}
      onPageKeyDown={(event) => {
        if (event.key === 'Escape' && !isComposing(event) && modal.isDismissible !== false) close();
      }}
      data-testid={testId}
      className={mergeClassNames(
        'flex w-full max-w-md flex-col gap-4 rounded-2xl p-5 text-xs wrap-anywhere',
        className,
      )}
    >
      <header className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h2 data-testid={titleTestId} className="text-base">
            {title}
          </h2>
          {description && <p className="text-muted mt-0.5">{description}</p>}
        </div>
        <AdminIconButton label="关闭" icon={X} data-testid={closeTestId} onClick={close} className="-mt-0.5 -mr-1.5" />
      </header>
      <FormScope id={formScope}>{children}</FormScope>
    </CenterModal>
  );
};

interface AdminFormProps {
  /** Called by the button and by Enter in a field, never while pending. */
  onSubmit: () => void;
  submitLabel: ReactNode;
  submitVariant?: AdminButtonProps['variant'];
  canSubmit?: boolean;
  isPending?: boolean;
  /** False where half a form would go out to everybody. */
  submitsOnEnter?: boolean;
  /** A save doesn't close it: one may type on meanwhile. */
  staysOpen?: boolean;
  /** Stands on the button while pending, in place of the spinner and the label. */
  pendingLabel?: ReactNode;
  onCancel?: () => void;
  cancelLabel?: ReactNode;
  error?: ReactNode;
  /** Stands at the start of the buttons' row. */
  footer?: ReactNode;
  testId?: string;
  submitTestId?: string;
  cancelTestId?: string;
  className?: string;
  children: ReactNode;
}

function ignoreEnterInField(event: KeyboardEvent) {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault();
}

/** Fields, an error line and the buttons: in a dialog, a drawer or a panel. */
export function AdminForm({ canSubmit = true, isPending = false, onCancel, error, ...props }: AdminFormProps) {
  const isReady = canSubmit && !isPending;
  function submit(event: SubmitEvent) {
    event.preventDefault();
    // React would hand it on to a form of the page that opened the dialog.
    event.stopPropagation();
    if (isReady) props.onSubmit();
  }
  return (
    <form
      data-testid={props.testId}
      onSubmit={submit}
      onKeyDown={props.submitsOnEnter === false ? ignoreEnterInField : undefined}
      className={mergeClassNames('flex flex-col gap-4', props.className)}
    >
      <InertFields isInert={isPending && !props.staysOpen}>{props.children}</InertFields>
      {error && <AdminErrorState message={error} />}
      <div className="flex flex-wrap items-center justify-end gap-2">
        {props.footer && <div className="text-muted mr-auto text-xs">{props.footer}</div>}
        {onCancel && (
          <AdminButton variant="ghost" data-testid={props.cancelTestId} onClick={onCancel}>
            {props.cancelLabel ?? '取消'}
          </AdminButton>
        )}
        <AdminButton type="submit" variant={props.submitVariant} data-testid={props.submitTestId} disabled={!isReady}>
          {isPending && !props.pendingLabel && <Spinner />}
          {(isPending && props.pendingLabel) || props.submitLabel}
        </AdminButton>
      </div>
    </form>
  );
}
