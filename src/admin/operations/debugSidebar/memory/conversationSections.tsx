import type { Intent } from '#core/api/admin/memory.ts';
import { formatDebugRelativeTime } from '../debugFormats.ts';
import { Hint } from '../debugParts.tsx';
import { Caption, DebugSection, MemoryBox } from './DebugSection.tsx';
import { useIntentAnalysis, useMidTermMemory, useShortTermMemory } from './memoryQueries.ts';

interface OfConversation {
  conversationId: string | null;
}

export function ShortTermSection({ conversationId }: OfConversation) {
  const query = useShortTermMemory(conversationId);
  return (
    <DebugSection
      title="短期记忆"
      testId="mem-inspector-short-term"
      query={query}
      idleHint="打开一个会话后可见短期记忆窗口"
    >
      {({ messageCount, updatedAt, messages }) => (
        <>
          <Caption end={`更新 ${formatDebugRelativeTime(updatedAt)}`}>{messageCount} 条消息</Caption>
          {messages.length === 0 && <Hint>窗口为空</Hint>}
          {messages.map(({ role, content }, index) => (
            <MemoryBox key={index}>
              <span className="text-3xs text-muted uppercase">{role}</span>
              <p className="line-clamp-3">{content}</p>
            </MemoryBox>
          ))}
        </>
      )}
    </DebugSection>
  );
}

export function MidTermSection({ conversationId }: OfConversation) {
  const query = useMidTermMemory(conversationId);
  return (
    <DebugSection title="中期摘要" testId="mem-inspector-mid-term" query={query} idleHint="打开一个会话后可见中期摘要">
      {({ sourceMessageCount, updatedAt, summary }) => (
        <>
          <Caption end={`更新 ${formatDebugRelativeTime(updatedAt)}`}>源 {sourceMessageCount} 条</Caption>
          {summary ? <p className="whitespace-pre-wrap">{summary}</p> : <Hint>暂无中期摘要</Hint>}
        </>
      )}
    </DebugSection>
  );
}

export function IntentSection({ conversationId, characterId }: OfConversation & { characterId: string | null }) {
  const query = useIntentAnalysis(characterId, conversationId);
  return (
    <DebugSection
      title="意图情感分析"
      testId="mem-inspector-intent"
      query={query}
      idleHint="需要会话或角色上下文才能查看意图分析"
    >
      {({ conversationIntent, characterIntent }) => (
        <>
          <IntentBox title="会话级意图" intent={conversationIntent} />
          <IntentBox title="全局意图" intent={characterIntent} />
        </>
      )}
    </DebugSection>
  );
}

const originOf = ({ inferenceMethod, updatedAt }: Intent) =>
  `${inferenceMethod === 'llm' ? 'LLM 推断' : '启发式'} · ${formatDebugRelativeTime(updatedAt)}`;

const IntentBox = ({ title, intent }: { title: string; intent: Intent | null }) => (
  <MemoryBox>
    <Caption end={intent && originOf(intent)}>{title}</Caption>
    {!intent && <Hint>暂无数据</Hint>}
    {intent?.currentIntent && (
      <span className="tag tag-violet tag-soft tag-sm max-w-full self-start whitespace-normal">
        {intent.currentIntent}
      </span>
    )}
    {intent?.currentThought && <p className="whitespace-pre-wrap">{intent.currentThought}</p>}
    {intent?.nextStepTendency && <Hint>下一步：{intent.nextStepTendency}</Hint>}
  </MemoryBox>
);
