import type { MutateOptions } from '@tanstack/react-query';
import { type ReactNode, useRef, useState } from 'react';
import { showToast } from '#core/status/toasts.ts';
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

/** A service that hangs may never answer: after so long, the question no longer holds up everything else. */
const PATIENCE_MS = 10_000;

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
  const running = useRef<{ since: number; isLeft: boolean }>(undefined);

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
    const run = running.current;
    if (run && !closableWhileRunning && Date.now() - run.since < PATIENCE_MS) return;
    if (run) run.isLeft = true;
    close();
  };
  const textOf = (error: Error) => (typeof errorText === 'function' ? errorText(error) : errorText);
  const confirm = async () => {
    const about = asked.target;
    if (about === null || running.current) return;
    const run = { since: Date.now(), isLeft: false };
    running.current = run;
    setFailure(null);
    // Another question may be open by then.
    const succeed = (answer: Answer) => {
      if (!run.isLeft) close();
      onSuccess?.(answer, about);
    };
    const fail = (error: Error) => {
      if (!run.isLeft) setFailure(error);
      else if (errorText) showToast('error', textOf(error) ?? '');
    };
    await mutation.mutateAsync(about, { onSuccess: succeed, onError }).catch(fail);
    running.current = undefined;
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
        error={failure && textOf(failure)}
      />
    </>
  );
}
