import { useI18n } from '#shell/i18n/useI18n.ts';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';

/** Says that the messages of a conversation could not be loaded. */
export function HistoryError({ onRetry }: { onRetry: () => void }) {
  const { chat } = useI18n();
  return <ErrorCard title={chat.list_load_error} onRetry={onRetry} className="m-4 md:mx-6" />;
}
