import { useState } from 'react';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { ContentRiskEventsTab } from './ContentRiskEventsTab.tsx';
import { ContentRiskWordsTab } from './ContentRiskWordsTab.tsx';

const TABS = labelTable({ events: '风险事件', words: '风险词库' }).options;

export function AdminContentRisk() {
  const [tab, setTab] = useState<'events' | 'words'>('events');
  return (
    <AdminPage
      testId="admin-content-risk"
      title="风险内容审核"
      description="统一扫描用户输入、AI 输出、Feed、生图提示词、角色设定与用户资料，由后台人工处置。"
    >
      <AdminChoiceButtons label="审核对象" choices={TABS} value={tab} onChange={setTab} className="self-start" />
      {tab === 'events' ? <ContentRiskEventsTab /> : <ContentRiskWordsTab />}
    </AdminPage>
  );
}
