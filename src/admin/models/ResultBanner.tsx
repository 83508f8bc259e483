import { CircleCheck, X } from 'lucide-react';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';

interface ResultBannerProps {
  isSuccess: boolean;
  message: string;
  /** Adds a button that closes it. */
  onClose?: () => void;
  testId?: string;
}

/** How the last action of a page went. */
export function ResultBanner({ isSuccess, message, onClose, testId }: ResultBannerProps) {
  const closeButton = onClose && (
    <AdminIconButton label="关闭提示" icon={X} onClick={onClose} className="ml-auto text-inherit" />
  );
  if (!isSuccess) return <AdminErrorState message={message} action={closeButton} testId={testId} />;
  return (
    <div
      role="status"
      data-testid={testId}
      className="bg-success-soft text-success flex min-h-11 items-center gap-2 rounded-lg px-3 py-2 text-xs"
    >
      <CircleCheck className="size-4 shrink-0" />
      {message}
      {closeButton}
    </div>
  );
}
