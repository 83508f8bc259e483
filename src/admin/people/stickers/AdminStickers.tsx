import { useState } from 'react';
import { useListFilters } from '#admin/frame/data/useListFilters.ts';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbar, AdminToolbarActions, AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { StickerGrid } from './StickerGrid.tsx';
import { StickerPacksTab } from './StickerPacksTab.tsx';
import { useAdminStickers } from './stickerQueries.ts';
import { StickerUsersTab } from './StickerUsersTab.tsx';

const STICKER_ADMIN_TABS = [
  { value: 'packs', label: '按包管理' },
  { value: 'users', label: '按用户查询' },
  { value: 'stickers', label: '全量表情' },
].map((tab) => ({ ...tab, testId: `admin-stickers-tab-${tab.value}` }));

export function AdminStickers() {
  const [tab, setTab] = useState('packs');
  return (
    <AdminPage
      testId="admin-stickers"
      title="表情包管理"
      description="统一查询表情包、用户收藏和单个表情的反向收藏用户。"
      actions={<AdminChoiceButtons label="查询方式" choices={STICKER_ADMIN_TABS} value={tab} onChange={setTab} />}
    >
      {tab === 'packs' && <StickerPacksTab />}
      {tab === 'users' && <StickerUsersTab />}
      {tab === 'stickers' && <StickerLibraryTab />}
    </AdminPage>
  );
}

function StickerLibraryTab() {
  const { filters, setFilters } = useListFilters({ q: '', tag: '' });
  const stickers = useAdminStickers({ ...filters, limit: 100 });
  return (
    <>
      <AdminToolbar>
        <AdminToolbarSearch
          testId="admin-stickers-library-search"
          placeholder="搜索描述、文件地址、表情 ID、标签"
          value={filters.q}
          onChange={(q) => setFilters({ q })}
        />
        <AdminInput
          aria-label="标签精确筛选"
          placeholder="标签精确筛选"
          data-testid="admin-stickers-tag-filter"
          value={filters.tag}
          onChange={(event) => setFilters({ tag: event.target.value })}
          className="w-40"
        />
        {stickers.data && (
          <AdminToolbarActions className="text-muted text-xs tabular-nums">
            <span>共 {stickers.data.total} 张表情</span>
            <span>当前展示 {stickers.data.stickers.length} 张</span>
          </AdminToolbarActions>
        )}
      </AdminToolbar>
      <AdminQueryState
        query={stickers}
        isEmpty={(page) => !page.stickers.length}
        empty={<AdminEmptyState title="未找到表情" description="调整搜索或标签筛选后重试。" />}
      >
        {(page) => <StickerGrid stickers={page.stickers} />}
      </AdminQueryState>
    </>
  );
}
