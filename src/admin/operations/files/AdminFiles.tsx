import { useState } from 'react';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import type { OssLocation } from '#core/api/admin/objectStorage.ts';
import { FileBundlesTab } from './FileBundlesTab.tsx';
import { OssBrowserTab } from './OssBrowserTab.tsx';
import { OssReconcileTab } from './OssReconcileTab.tsx';
import { useApplyOssReconcile } from './storageQueries.ts';

const tabs = [
  { value: 'overview', label: '条目总览' },
  { value: 'oss', label: 'OSS 浏览' },
  { value: 'reconcile', label: 'OSS↔DB 对账' },
].map((tab) => ({ ...tab, testId: `admin-files-tab-${tab.value}` }));

export function AdminFiles() {
  const [tab, setTab] = useState('overview');
  const [seed, setSeed] = useState<OssLocation>();
  // A repair may run on while somebody looks at another tab.
  const apply = useApplyOssReconcile();
  const openAt = (opened: string) => (location: OssLocation) => {
    setSeed(location);
    setTab(opened);
  };
  return (
    <AdminPage
      testId="admin-files"
      title="文件管理"
      description="浏览服务器本地/OSS 存储，按用户/类型筛选，预览图片音视频，OSS↔数据库对账。"
      actions={<AdminChoiceButtons label="文件视图" choices={tabs} value={tab} onChange={setTab} />}
    >
      {tab === 'overview' && <FileBundlesTab />}
      {tab === 'oss' && <OssBrowserTab seed={seed} onReconcile={openAt('reconcile')} />}
      {tab === 'reconcile' && (
        <OssReconcileTab seed={seed} apply={apply} onBrowse={openAt('oss')} onShowRecords={() => setTab('overview')} />
      )}
    </AdminPage>
  );
}
