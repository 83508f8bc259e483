import { useRef, useState, type ReactNode } from 'react';
import { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog.tsx';

interface ConfirmActionProps extends Omit<ConfirmDialogProps, 'isOpen' | 'onClose' | 'onConfirm'> {
  /** While it runs, further clicks do nothing. The question goes when it succeeds and stays when it fails. */
  onConfirm: () => unknown;
  /** Draws the control that leads to the question. */
  children: (ask: () => void) => ReactNode;
}

/** Something that is done only after a question. */
export function ConfirmAction({ onConfirm, children, ...question }: ConfirmActionProps) {
  const [isAsking, setIsAsking] = useState(false);
  const isRunning = useRef(false);
  const confirm = async () => {
    if (isRunning.current) return;
    isRunning.current = true;
    try {
      await onConfirm();
      setIsAsking(false);
    } finally {
      isRunning.current = false;
    }
  };
  return (
    <>
      {children(() => setIsAsking(true))}
      <ConfirmDialog
        {...question}
        isOpen={isAsking}
        onClose={() => setIsAsking(false)}
        // Whoever starts the action also says when it fails.
        onConfirm={() => void confirm().catch(() => {})}
      />
    </>
  );
}
