import type { UseMutationResult } from '@tanstack/react-query';
import { type ReactNode, useRef, useState } from 'react';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog.tsx';

type Appearance = Omit<ConfirmDialogProps, 'isOpen' | 'onClose' | 'onConfirm' | 'cancelLabel' | 'error'>;

interface Question<Answer, Target> extends Appearance {
  mutation: Pick<UseMutationResult<Answer, Error, Target>, 'mutateAsync' | 'isPending' | 'error' | 'reset'>;
  cancelLabel?: ReactNode;
  /** Stands on the button while the mutation runs; without it, a spinner does. */
  busyLabel?: ReactNode;
  /** Tells a failure inside the dialog. */
  errorText?: string | ((error: Error) => string);
  onSuccess?: (answer: Answer, target: Target) => void;
  onError?: (error: Error) => void;
}

interface WithTrigger<Target> {
  /** The variables of the mutation. */
  target: Target;
  /** Renders the control that opens the dialog. */
  children: (ask: () => void) => ReactNode;
  onClose?: never;
}

interface Controlled<Target> {
  /** The variables of the mutation; the dialog is open while there are any. */
  target: Target | null;
  onClose: () => void;
  children?: never;
}

type ConfirmActionProps<Answer, Target> = Question<Answer, Target> & NoInfer<WithTrigger<Target> | Controlled<Target>>;

/**
 * Asks, then runs a mutation. The dialog closes on success and stays for another try on failure. It either wraps
 * its own button (`children`), or serves many, such as the rows of a list (`target` or null, and `onClose`).
 */
export function ConfirmAction<Answer, Target>(props: ConfirmActionProps<Answer, Target>) {
  const { mutation, target, children, onClose, onSuccess, onError, errorText, busyLabel, ...appearance } = props;
  const [isTriggered, setIsTriggered] = useState(false);
  // `isPending` arrives with the next frame, which a double click can beat.
  const isRunning = useRef(false);

  const close = () => {
    setIsTriggered(false);
    onClose?.();
  };
  const cancel = () => {
    if (isRunning.current) return;
    mutation.reset();
    close();
  };
  const confirm = async () => {
    if (target === null || isRunning.current) return;
    isRunning.current = true;
    const succeed = (answer: Answer) => {
      close();
      onSuccess?.(answer, target);
    };
    // A failure is told through `onError`, `errorText` or the mutation's `meta`.
    await mutation.mutateAsync(target, { onSuccess: succeed, onError }).catch(() => {});
    isRunning.current = false;
  };

  const busy = busyLabel ?? (
    <>
      <Spinner />
      {appearance.confirmLabel}
    </>
  );
  return (
    <>
      {children?.(() => setIsTriggered(true))}
      <ConfirmDialog
        {...appearance}
        cancelLabel={appearance.cancelLabel ?? '取消'}
        isOpen={children ? isTriggered : target !== null}
        onClose={cancel}
        onConfirm={() => void confirm()}
        busyLabel={mutation.isPending && busy}
        error={mutation.error && (typeof errorText === 'function' ? errorText(mutation.error) : errorText)}
      />
    </>
  );
}
