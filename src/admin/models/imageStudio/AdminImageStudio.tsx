import { useState } from 'react';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminToolbar } from '#admin/frame/widgets/AdminToolbar.tsx';
import { ImageGenerationBench } from './bench/ImageGenerationBench.tsx';
import { ImageTemplatesTab } from './templates/ImageTemplatesTab.tsx';

const tabs = [
  { value: 'templates', label: '模板管理' },
  { value: 'generator', label: '生图测试' },
].map((tab) => ({ ...tab, testId: `image-studio-tab-${tab.value}` }));

export function AdminImageStudio() {
  const [tab, setTab] = useState('templates');
  return (
    <AdminPage
      testId="admin-image-studio"
      title="图片工作室"
      description="测试和管理 AI 生图能力，配置默认图片风格参数。"
    >
      <AdminToolbar>
        <AdminChoiceButtons label="工作区" choices={tabs} value={tab} onChange={setTab} />
      </AdminToolbar>
      {tab === 'templates' ? <ImageTemplatesTab /> : <ImageGenerationBench />}
    </AdminPage>
  );
}
