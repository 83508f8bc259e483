import type { ReactNode } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import type { CharacterCardSnapshot } from '#core/api/admin/characterCards.ts';

const cardText = 'text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap';

const textsOf = ({ core, dialogue, prompt }: CharacterCardSnapshot) => [
  { key: 'description', title: '描述', text: core.description },
  { key: 'personality', title: '性格', text: core.personality },
  { key: 'scenario', title: '场景', text: core.scenario },
  { key: 'first-message', title: '首句', text: dialogue.firstMessage },
  { key: 'system-prompt', title: '系统提示', text: prompt.systemPrompt },
  { key: 'creator-notes', title: '创作者备注', text: prompt.creatorNotes },
];

interface CharacterCardSnapshotViewProps {
  snapshot: CharacterCardSnapshot;
  testIdPrefix: string;
}

export function CharacterCardSnapshotView({ snapshot, testIdPrefix }: CharacterCardSnapshotViewProps) {
  const { displayName, sourceFormat, version } = snapshot.metadata;
  const { entries } = snapshot.worldbook;
  const filledTexts = textsOf(snapshot).filter(({ text }) => text);
  return (
    <>
      <AdminPanel
        title={displayName}
        actions={
          <>
            <AdminBadge variant="accent">{sourceFormat}</AdminBadge>
            <AdminBadge>{version}</AdminBadge>
          </>
        }
      >
        <div className="text-muted flex flex-wrap gap-x-6 gap-y-1 text-xs wrap-anywhere">
          <p data-testid={`${testIdPrefix}-meta-version`}>版本：{version}</p>
          <p data-testid={`${testIdPrefix}-meta-format`}>来源：{sourceFormat}</p>
          <p data-testid={`${testIdPrefix}-meta-worldbook-count`}>世界书：{entries.length}</p>
        </div>
      </AdminPanel>
      {filledTexts.map(({ key, title, text }) => (
        <AdminPanel key={key} title={title}>
          <p data-testid={`${testIdPrefix}-${key}`} className={cardText}>
            {text}
          </p>
        </AdminPanel>
      ))}
      <CountedPanel title="示例对话">
        {snapshot.dialogue.exampleDialogues.map((example, index) => (
          <Block key={index} testId={`${testIdPrefix}-example-${index}`}>
            {example}
          </Block>
        ))}
      </CountedPanel>
      <CountedPanel title="世界书">
        {entries.map(({ id, position, priority, keys, content }, index) => (
          <Block key={index} testId={`${testIdPrefix}-worldbook-${id}`}>
            <p className="text-2xs text-muted mb-1">
              {position} · P{priority} · {keys.join(' / ') || '无关键词'}
            </p>
            {content}
          </Block>
        ))}
      </CountedPanel>
    </>
  );
}

const CountedPanel = ({ title, children }: { title: string; children: ReactNode[] }) => (
  <AdminPanel title={title} actions={<span className="text-muted text-xs tabular-nums">{children.length}</span>}>
    {children.length > 0 ? children : <p className="text-muted text-xs">无</p>}
  </AdminPanel>
);

const Block = ({ testId, children }: { testId: string; children: ReactNode }) => (
  <div data-testid={testId} className={`bg-page rounded-md p-3 ${cardText}`}>
    {children}
  </div>
);
