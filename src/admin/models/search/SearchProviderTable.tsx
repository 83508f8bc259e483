import { CircleCheck, CircleX, Pencil, Trash, Zap, ZapOff } from 'lucide-react';
import { useMemo } from 'react';
import { formatShortDateTime } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { SearchProviderInstance, SearchTestResult } from '#core/api/admin/searchProviders.ts';
import {
  useSetAdminSearchProviderInstanceEnabled,
  useTestAdminSearchProviderInstance,
} from './searchProviderQueries.ts';

function StatusBadge({ enabled, status }: SearchProviderInstance) {
  if (status === 'error') return <AdminBadge variant="destructive">{enabled ? '异常' : '禁用'}</AdminBadge>;
  const isWorking = enabled && status === 'active';
  return <AdminBadge variant={isWorking ? 'success' : 'default'}>{enabled ? '启用' : '禁用'}</AdminBadge>;
}

function LastTest({ lastTestAt, lastTestError }: SearchProviderInstance) {
  if (!lastTestAt) return <span className="text-muted">未测试</span>;
  const Icon = lastTestError ? CircleX : CircleCheck;
  const result = (
    <span title={lastTestError ?? undefined} className={lastTestError ? 'text-destructive' : 'text-success'}>
      <Icon className="mr-1 inline size-3.5 align-text-bottom" />
      {lastTestError || '正常'}
    </span>
  );
  return <TwoLines first={result} second={formatShortDateTime(lastTestAt)} />;
}

const factColumns: AdminColumn<SearchProviderInstance>[] = [
  {
    id: 'name',
    header: '名称',
    size: 180,
    cell: ({ name, priority }) => <TwoLines first={name} second={`优先级: ${priority}`} />,
  },
  {
    id: 'provider',
    header: '提供商',
    size: 100,
    cell: ({ providerId }) => <span className="capitalize">{providerId}</span>,
  },
  { id: 'status', header: '状态', size: 90, cell: (instance) => <StatusBadge {...instance} /> },
  { id: 'key', header: 'API Key', size: 160, cell: ({ apiKeyMasked }) => <code>{apiKeyMasked}</code> },
  { id: 'lastTest', header: '最近测试', size: 220, cell: (instance) => <LastTest {...instance} /> },
];

const rowTestId = ({ id }: SearchProviderInstance) => `admin-search-provider-row-${id}`;

export interface Feedback {
  isSuccess: boolean;
  message: string;
}

const testFeedback = ({ success, error }: SearchTestResult): Feedback => ({
  isSuccess: success,
  message: success ? '连接测试成功' : `连接测试失败: ${error || '未知错误'}`,
});

interface SearchProviderTableProps {
  instances: SearchProviderInstance[];
  onEdit: (instance: SearchProviderInstance) => void;
  onDelete: (instance: SearchProviderInstance) => void;
  onFeedback: (feedback: Feedback) => void;
}

export function SearchProviderTable({ instances, onEdit, onDelete, onFeedback }: SearchProviderTableProps) {
  const { mutate: test, isPending: isTesting } = useTestAdminSearchProviderInstance();
  const { mutate: setEnabled, isPending: isSwitching } = useSetAdminSearchProviderInstanceEnabled();

  const columns = useMemo((): AdminColumn<SearchProviderInstance>[] => {
    function cell(instance: SearchProviderInstance) {
      const { id, enabled } = instance;
      const onSuccess = () => onFeedback({ isSuccess: true, message: enabled ? '已禁用' : '已启用' });
      return (
        <div className="flex justify-end gap-1">
          <AdminIconButton
            label="测试连接"
            icon={Zap}
            data-testid={`admin-search-provider-test-${id}`}
            disabled={isTesting}
            onClick={() => test(id, { onSuccess: (result) => onFeedback(testFeedback(result)) })}
            className={isTesting ? '*:animate-spin' : undefined}
          />
          <AdminIconButton
            label="编辑"
            icon={Pencil}
            data-testid={`admin-search-provider-edit-${id}`}
            onClick={() => onEdit(instance)}
          />
          <AdminIconButton
            label={enabled ? '禁用' : '启用'}
            icon={enabled ? ZapOff : Zap}
            data-testid={`admin-search-provider-toggle-${id}`}
            disabled={isSwitching}
            onClick={() => setEnabled({ id, enabled: !enabled }, { onSuccess })}
          />
          <AdminIconButton
            label="删除"
            icon={Trash}
            isDestructive
            data-testid={`admin-search-provider-delete-${id}`}
            onClick={() => onDelete(instance)}
          />
        </div>
      );
    }
    return [...factColumns, { id: 'actions', header: '操作', size: 190, align: 'right', cell }];
  }, [test, isTesting, setEnabled, isSwitching, onEdit, onDelete, onFeedback]);

  return <AdminDataTable table={useAdminTable({ data: instances, columns })} rowTestId={rowTestId} />;
}
