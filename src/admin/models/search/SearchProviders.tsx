import { Plus, Search } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminPageHeader } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminLoadError, AdminRefetchError } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { RefreshButton, refreshing } from '#admin/frame/widgets/RefreshButton.tsx';
import type { SearchProviderInstance } from '#core/api/admin/searchProviders.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { ResultBanner } from '../ResultBanner.tsx';
import { CreateSearchProviderForm, EditSearchProviderForm } from './searchProviderForms.tsx';
import { useAdminSearchProviderInstances, useDeleteAdminSearchProviderInstance } from './searchProviderQueries.ts';
import { type Feedback, SearchProviderTable } from './SearchProviderTable.tsx';

export function SearchProviders() {
  const instances = useAdminSearchProviderInstances();
  const remove = useDeleteAdminSearchProviderInstance();
  const [feedback, setFeedback] = useState<Feedback | null>(null);
  const [isCreating, setIsCreating] = useState(false);
  const [edited, setEdited] = useState<SearchProviderInstance | null>(null);
  const [deleted, setDeleted] = useState<SearchProviderInstance | null>(null);
  const showSuccess = (message: string) => setFeedback({ isSuccess: true, message });

  if (!instances.data) {
    return instances.isError ? (
      <AdminLoadError query={instances} errorText="加载搜索提供商失败" />
    ) : (
      <AdminLoadingState />
    );
  }
  return (
    <div data-testid="admin-search-providers" className="flex min-w-0 flex-col gap-4">
      {feedback && (
        <ResultBanner testId="admin-search-provider-feedback" {...feedback} onClose={() => setFeedback(null)} />
      )}
      <AdminPageHeader
        testId="admin-search-providers"
        title="搜索提供商"
        description="管理联网搜索 API Key，支持多 Key 轮询和自动 fallback。"
        actions={
          <>
            <RefreshButton data-testid="admin-search-provider-refresh" {...refreshing(instances)} />
            <AdminButton data-testid="admin-search-provider-add" onClick={() => setIsCreating(true)}>
              <Plus />
              添加 Key
            </AdminButton>
          </>
        }
      />
      <AdminRefetchError query={instances} />
      {instances.data.length > 0 ? (
        <SearchProviderTable
          instances={instances.data}
          onEdit={setEdited}
          onDelete={setDeleted}
          onFeedback={setFeedback}
        />
      ) : (
        <AdminEmptyState
          icon={<Search />}
          title="暂无搜索提供商"
          description="添加 Tavily API Key 后，AI 角色即可使用联网搜索能力。"
        />
      )}

      <AdminDialog isOpen={isCreating} onClose={() => setIsCreating(false)} title="添加搜索 API Key">
        <CreateSearchProviderForm onSuccess={showSuccess} onClose={() => setIsCreating(false)} />
      </AdminDialog>
      <AdminDialog isOpen={edited !== null} onClose={() => setEdited(null)} title="编辑搜索提供商">
        {edited && <EditSearchProviderForm instance={edited} onSuccess={showSuccess} onClose={() => setEdited(null)} />}
      </AdminDialog>
      <ConfirmAction
        mutation={remove}
        target={deleted?.id ?? null}
        onClose={() => setDeleted(null)}
        onSuccess={() => showSuccess('已删除')}
        title="确认删除"
        description={
          <>
            确定要删除搜索提供商实例 <strong className="wrap-anywhere">{deleted?.name}</strong> 吗？此操作不可撤销。
          </>
        }
        confirmLabel="删除"
        confirmVariant="destructive"
        confirmTestId="admin-search-provider-delete-confirm"
      />
    </div>
  );
}
