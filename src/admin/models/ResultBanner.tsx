import { CircleCheck } from 'lucide-react';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';

interface ResultBannerProps {
  isSuccess: boolean;
  message: string;
  testId?: string;
}

/** How the last action of a page went. */
export function ResultBanner({ isSuccess, message, testId }: ResultBannerProps) {
  if (!isSuccess) return <AdminErrorState message={message} testId={testId} />;
  return (
    <div
      role="status"
      data-testid={testId}
      className="bg-success-soft text-success flex min-h-11 items-center gap-2 rounded-lg px-3 py-2 text-xs"
    >
      <CircleCheck className="size-4 shrink-0" />
      {message}
    </div>
  );
}
