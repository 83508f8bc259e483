import type { MutateOptions } from '@tanstack/react-query';
import { type ReactNode, useRef, useState } from 'react';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog.tsx';

type Appearance = Omit<ConfirmDialogProps, 'isOpen' | 'onClose' | 'onConfirm' | 'cancelLabel' | 'error'>;

/** What `useMutation` gives. A method, so that TypeScript names a property that is missing and not this one. */
interface Mutation<Answer, Target> {
  isPending: boolean;
  mutateAsync(target: Target, options: MutateOptions<Answer, Error, Target>): Promise<Answer>;
}

interface Question<Answer, Target> extends Appearance {
  mutation: Mutation<Answer, Target>;
  cancelLabel?: ReactNode;
  /** Stands on the button while the mutation runs; without it, a spinner does. */
  busyLabel?: ReactNode;
  /** Lets the user close the dialog while the mutation runs on. */
  closableWhileRunning?: boolean;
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
  const { mutation, target, children, onClose, onSuccess, onError, ...question } = props;
  const { errorText, busyLabel, closableWhileRunning, ...appearance } = question;
  const [isTriggered, setIsTriggered] = useState(false);
  const [failure, setFailure] = useState<Error | null>(null);
  // `isPending` arrives with the next frame, which a double click can beat.
  const isRunning = useRef(false);

  const isOpen = children ? isTriggered : target !== null;
  // What is fetched behind the question must not change what it is about.
  const [asked, setAsked] = useState({ isOpen, target });
  if (asked.isOpen !== isOpen) {
    setAsked({ isOpen, target });
    setFailure(null);
  }

  const close = () => {
    setIsTriggered(false);
    onClose?.();
  };
  const cancel = () => {
    if (isRunning.current && !closableWhileRunning) return;
    close();
  };
  const confirm = async () => {
    const about = asked.target;
    if (about === null || isRunning.current) return;
    isRunning.current = true;
    setFailure(null);
    const succeed = (answer: Answer) => {
      close();
      onSuccess?.(answer, about);
    };
    await mutation.mutateAsync(about, { onSuccess: succeed, onError }).catch(setFailure);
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
        isOpen={isOpen}
        onClose={cancel}
        onConfirm={() => void confirm()}
        confirmLabel={mutation.isPending ? busy : appearance.confirmLabel}
        error={failure && (typeof errorText === 'function' ? errorText(failure) : errorText)}
      />
    </>
  );
}
