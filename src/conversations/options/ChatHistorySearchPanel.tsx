import { useMutation, useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { MessageSearchHit } from '#core/api/conversations.ts';
import { AuthStore } from '#core/session/authStore.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { SearchField } from '#shell/ui/SearchField.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { formatSearchResultTime } from '#shell/ui/times.ts';
import { useDebouncedValue } from '#shell/ui/useDebouncedValue.ts';
import { messageSearchQuery } from '../chat/conversationQueries.ts';
import { ChatPanel, PanelHeader } from './ChatPanel.tsx';
import { highlightSearchMatch, searchResultSenderLabel } from './searchHits.tsx';

const TYPING_PAUSE_MS = 250;

interface SearchProps {
  onClose: () => void;
  conversationId: string;
  /** The names of a group's members, by each id that a message may name. */
  memberNameMap?: ReadonlyMap<string, string>;
  agentName?: string;
  /** Brings the message into view. The signal aborts when the panel closes before that. */
  onSelectResult: (hit: MessageSearchHit, signal: AbortSignal) => Promise<void>;
}

/** Finds what was said in a conversation. */
export function ChatHistorySearchPanel({ isOpen, ...props }: SearchProps & { isOpen: boolean }) {
  return (
    <ChatPanel isOpen={isOpen} onClose={props.onClose} className="w-[min(88vw,380px)]">
      <Search {...props} />
    </ChatPanel>
  );
}

function Search({ onClose, conversationId, memberNameMap, agentName, onSelectResult }: SearchProps) {
  const { chat } = useI18n();
  const currentUserId = useStore(AuthStore, ({ user }) => user?.id);
  const [text, setText] = useState('');
  // Not at once: the panel still has to see where the focus returns to when it closes.
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  const typed = text.trim();
  const searched = useDebouncedValue(typed, TYPING_PAUSE_MS);
  const { data, isLoading, isError } = useQuery(messageSearchQuery(conversationId, searched));
  const hits = useMemo(() => data?.results.filter(({ content }) => content.trim()), [data]);
  useEffect(() => {
    if (hits) trackEvent('chat_search_performed', { queryLength: searched.length, resultCount: hits.length });
  }, [hits, searched]);

  const visit = useRef(new AbortController());
  useEffect(() => {
    const here = new AbortController();
    visit.current = here;
    return () => here.abort();
  }, []);
  // It may take a while to come to an old message; one at a time.
  const opening = useMutation({
    mutationFn: (hit: MessageSearchHit) => onSelectResult(hit, visit.current.signal),
  });
  const openingId = opening.isPending ? opening.variables.messageId : undefined;

  let note = '';
  if (!typed) note = '输入关键词搜索聊天记录';
  else if (isLoading || (typed !== searched && !hits?.length)) note = '搜索中...';
  else if (isError) note = '搜索失败，请稍后再试';
  else if (!hits?.length) note = '未找到相关聊天记录';

  return (
    <>
      <PanelHeader title={chat.search_chat_history} onClose={onClose}>
        <SearchField
          ref={field}
          value={text}
          onChange={setText}
          placeholder="搜索聊天记录"
          data-testid="chat-search-input"
          className="mt-2"
        />
      </PanelHeader>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-3 pt-3 pb-(--page-safe-bottom)">
        {note ? (
          <p role="status" className="text-muted px-4 py-12 text-center text-sm">
            {note}
          </p>
        ) : (
          <ul data-testid="chat-search-results" className="space-y-0.5">
            {hits?.map((hit) => (
              <li key={`${hit.source}-${hit.messageId}`}>
                <HitRow
                  hit={hit}
                  sender={searchResultSenderLabel(hit, { currentUserId, memberNameMap, agentName })}
                  query={typed}
                  isOpening={openingId === hit.messageId}
                  onOpen={() => openingId ?? opening.mutate(hit)}
                />
              </li>
            ))}
          </ul>
        )}
      </div>
    </>
  );
}

interface HitRowProps {
  hit: MessageSearchHit;
  sender: string;
  query: string;
  isOpening: boolean;
  onOpen: () => void;
}

const HitRow = ({ hit, sender, query, isOpening, onOpen }: HitRowProps) => (
  <button
    type="button"
    data-testid={`chat-search-result-${hit.messageId}`}
    disabled={isOpening}
    aria-busy={isOpening}
    onClick={onOpen}
    className="hover:bg-raised w-full rounded-lg px-3 py-2.5 text-left transition-colors disabled:cursor-progress disabled:opacity-60"
  >
    <span className="text-muted mb-0.5 flex items-center gap-2 text-xs">
      <span className="min-w-0 flex-1 truncate">{sender}</span>
      {isOpening && <Spinner size={12} />}
      <span className="tabular-nums">{formatSearchResultTime(hit.createdAt)}</span>
    </span>
    <span className="line-clamp-3 text-sm wrap-anywhere">{highlightSearchMatch(hit.content, query)}</span>
  </button>
);
