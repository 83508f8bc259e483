import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminSection, AdminSections } from '#admin/frame/widgets/AdminSection.tsx';
import { confirmTestIds } from '#admin/frame/widgets/confirmTestIds.ts';
import { TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { LocalFileScanResult } from '#core/api/admin/files.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { useLocalFileScan } from './fileQueries.ts';

export function LocalScanPanel() {
  const scan = useLocalFileScan();
  const actions = (
    <>
      <AdminButton variant="secondary" disabled={scan.isPending} onClick={() => scan.mutate({ dryRun: true })}>
        {scan.isPending ? '扫描中...' : '仅扫描'}
      </AdminButton>
      <ConfirmAction
        mutation={scan}
        target={{ dryRun: false }}
        title="扫描并删除"
        description="确定删除 DB 中所有缺失本地文件的记录？"
        confirmLabel="确认删除"
        confirmVariant="destructive"
        {...confirmTestIds('admin-files-scan-delete')}
      >
        {(ask) => (
          <AdminButton variant="destructive" disabled={scan.isPending} onClick={ask}>
            扫描并删除
          </AdminButton>
        )}
      </ConfirmAction>
    </>
  );
  return (
    <AdminPanel
      title="本地文件一致性检查"
      description="扫描 DB 中引用本地文件的条目，检查物理文件是否存在。"
      actions={actions}
    >
      {scan.data && <LocalScanResultPanel {...scan.data} />}
    </AdminPanel>
  );
}

const LocalScanResultPanel = ({ dryRun, scanned, existing, missing, deleted }: LocalFileScanResult) => (
  <>
    <p role="status" className="flex flex-wrap items-center gap-x-4 text-xs tabular-nums">
      <AdminBadge variant={dryRun ? 'default' : 'warning'}>{dryRun ? 'DRY-RUN' : 'APPLIED'}</AdminBadge>
      <span>已扫描 {scanned}</span>
      <span>存在 {existing}</span>
      <span>缺失 {missing.length}</span>
      {!dryRun && <span>已删除 {deleted}</span>}
    </p>
    {missing.length > 0 && (
      <AdminSections>
        <AdminSection title={`查看缺失条目（${missing.length}）`}>
          <TextBlock>{missing.map(({ originalName, path }) => `${originalName} :: ${path}`).join('\n')}</TextBlock>
        </AdminSection>
      </AdminSections>
    )}
  </>
);
