import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import type { SessionBridge } from '#core/api/admin/memory.ts';
import { formatDebugRelativeTime } from '../debugFormats.ts';
import { FoldMark, Hint } from '../debugParts.tsx';
import { Caption, DebugSection, MemoryBox } from './DebugSection.tsx';
import { useLongTermMemories, useSessionBridges, useStyleHabits } from './memoryQueries.ts';

interface OfCharacter {
  characterId: string | null;
}

function importanceTagClass(importance: number): string {
  if (importance >= 9) return 'tag-pink';
  if (importance >= 7) return 'tag-warning';
  return importance >= 4 ? 'tag-info' : 'tag-neutral';
}

export function LongTermSection({ characterId }: OfCharacter) {
  const query = useLongTermMemories(characterId);
  return (
    <DebugSection title="长期记忆 / 知识" testId="mem-inspector-long-term" defaultOpen={false} query={query}>
      {(memories) => (
        <>
          {memories.length === 0 && !query.isError && <Hint>暂无长期记忆</Hint>}
          {memories.map(({ id, importance, sourceType, updatedAt, content }) => (
            <MemoryBox key={id} testId={`mem-long-term-item-${id}`}>
              <Caption end={formatDebugRelativeTime(updatedAt)}>
                <span className={`tag tag-soft tag-sm ${importanceTagClass(importance)}`}>重要性 {importance}</span>
                <span className="tag tag-neutral tag-soft tag-sm">{sourceType}</span>
              </Caption>
              <p className="line-clamp-3">{content}</p>
            </MemoryBox>
          ))}
          {query.hasNextPage && (
            <AdminButton
              variant="secondary"
              data-testid="mem-long-term-load-more"
              disabled={query.isFetching}
              onClick={() => query.fetchNextPage()}
            >
              {query.isFetching ? '加载中…' : '加载更多'}
            </AdminButton>
          )}
        </>
      )}
    </DebugSection>
  );
}

export function StyleHabitsSection({ characterId }: OfCharacter) {
  const query = useStyleHabits(characterId);
  return (
    <DebugSection
      title="对话风格学习"
      testId="mem-inspector-style-habits"
      query={query}
      idleHint="需要角色上下文才能查看风格学习"
    >
      {({ expressions, jargons }) => (
        <>
          {expressions.length + jargons.length === 0 && <Hint>暂无风格学习数据</Hint>}
          {expressions.length > 0 && <Caption>表达习惯 top {expressions.length}</Caption>}
          {expressions.map(({ id, situation, style }) => (
            <MemoryBox key={id}>
              <Caption>{situation}</Caption>
              {style}
            </MemoryBox>
          ))}
          {jargons.length > 0 && <Caption>黑话 / 专属用语</Caption>}
          {jargons.map(({ id, term, meaning }) => (
            <p key={id}>
              <b className="font-semibold">{term}</b> <span className="text-muted">{meaning}</span>
            </p>
          ))}
        </>
      )}
    </DebugSection>
  );
}

export function SessionsSection({ characterId }: OfCharacter) {
  const query = useSessionBridges(characterId);
  const [openId, setOpenId] = useState<string | null>(null);
  const row = (session: SessionBridge) => {
    const isOpen = session.sessionId === openId;
    return (
      <SessionRow
        key={session.sessionId}
        session={session}
        isOpen={isOpen}
        onToggle={() => setOpenId(isOpen ? null : session.sessionId)}
      />
    );
  };
  return (
    <DebugSection
      title="跨会话桥接"
      testId="mem-inspector-sessions"
      defaultOpen={false}
      query={query}
      idleHint="需要角色上下文才能查看会话历史"
    >
      {(sessions) => (sessions.length > 0 ? sessions.map(row) : <Hint>暂无会话记录</Hint>)}
    </DebugSection>
  );
}

const SessionRow = ({
  session,
  isOpen,
  onToggle,
}: {
  session: SessionBridge;
  isOpen: boolean;
  onToggle: () => void;
}) => (
  <MemoryBox>
    <button type="button" aria-expanded={isOpen} onClick={onToggle} className="flex min-h-6 items-center gap-2">
      <span className="font-mono">{session.sessionId.slice(0, 8)}</span>
      <span className="text-muted">{session.messageCount} 条</span>
      <span className="text-2xs text-muted ml-auto">{formatDebugRelativeTime(session.lastActiveAt)}</span>
      <FoldMark isOpen={isOpen} />
    </button>
    {isOpen &&
      (session.bridgeSummary ? (
        <p className="whitespace-pre-wrap">{session.bridgeSummary}</p>
      ) : (
        <Hint>暂无桥接摘要</Hint>
      ))}
  </MemoryBox>
);
