import { CloudOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from './Button.tsx';

interface ErrorCardProps {
  /** What failed; a general sentence when nothing better is known. */
  title?: ReactNode;
  detail?: ReactNode;
  onRetry?: () => void;
  testId?: string;
  retryTestId?: string;
  className?: string;
}

/** Says that something could not be loaded, and offers another try. */
export function ErrorCard({ title, detail, onRetry, testId, retryTestId, className }: ErrorCardProps) {
  const { chat, errors } = useI18n();
  return (
    <div
      role="alert"
      data-testid={testId}
      className={mergeClassNames('bg-destructive-soft flex items-center gap-3 rounded-xl p-4', className)}
    >
      <CloudOff aria-hidden="true" className="text-destructive size-5 shrink-0" />
      <div className="min-w-0 flex-1">
        <p className="text-sm font-medium">{title ?? errors.generic}</p>
        {detail && <p className="text-muted text-xs">{detail}</p>}
      </div>
      {onRetry && (
        <Button
          variant="outline"
          size="sm"
          data-testid={retryTestId ?? (testId && `${testId}-btn-retry`)}
          onClick={onRetry}
        >
          {chat.retry}
        </Button>
      )}
    </div>
  );
}
