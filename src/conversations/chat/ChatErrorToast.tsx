import { useEffect } from 'react';
import { useStore } from 'zustand';
import { ChatRuntimeStore } from '#core/status/chatRuntime.ts';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { PageNotice } from '#shell/ui/usePageNotice.tsx';

const VISIBLE_MS = 4000;

/** Says what the service reports to have gone wrong with a reply. */
export function ChatErrorToast() {
  const error = useStore(ChatRuntimeStore, (state) => state.chatError);
  const isActive = usePageIsActive();
  useEffect(() => {
    if (!error) return undefined;
    const timer = setTimeout(() => ChatRuntimeStore.getState().setChatError(null), VISIBLE_MS);
    return () => clearTimeout(timer);
  }, [error]);
  return <PageNotice message={isActive && error} type="error" testId="chat-error-toast" />;
}
