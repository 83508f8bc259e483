import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { GlobalPromptVersion } from '#core/api/admin/globalPrompts.ts';
import {
  useAdminGlobalPromptVersions,
  useDeleteAdminGlobalPromptVersion,
  useRevertAdminGlobalPrompt,
} from './globalPromptQueries.ts';

interface VersionsProps {
  slotKey: string;
  currentVersion: number;
  onClose: () => void;
  onNotice: (message: string) => void;
}

/** Open while it has a slot. */
export const GlobalPromptVersionsModal = ({
  slotKey,
  ...props
}: Omit<VersionsProps, 'slotKey'> & { slotKey: string | null }) => (
  <AdminDialog
    isOpen={slotKey !== null}
    onClose={props.onClose}
    title={`版本历史 · ${slotKey ?? ''}`}
    className="max-w-2xl"
  >
    <Versions slotKey={slotKey ?? ''} {...props} />
  </AdminDialog>
);

function Versions({ slotKey, currentVersion, onClose, onNotice }: VersionsProps) {
  const versions = useAdminGlobalPromptVersions(slotKey);
  const revert = useRevertAdminGlobalPrompt();
  const remove = useDeleteAdminGlobalPromptVersion();

  function revertTo(targetVersion: number) {
    const onSuccess = () => {
      onClose();
      onNotice('已回滚并生效');
    };
    revert.mutate({ slotKey, targetVersion }, { onSuccess });
  }
  function deleteVersion(version: number) {
    if (window.confirm('确定删除此版本？删除后不可恢复。')) remove.mutate({ slotKey, version });
  }

  const entry = ({ version, note, createdAt, content }: GlobalPromptVersion) => (
    <li key={version} className="space-y-1.5">
      <div className="flex flex-wrap items-center justify-end gap-1">
        <div className="min-w-0 grow basis-40">
          <h3 className="text-xs font-medium">{note ? `v${version} · ${note}` : `v${version}`}</h3>
          <p className="text-2xs text-muted tabular-nums">{formatAdminDateTime(createdAt)}</p>
        </div>
        {version !== currentVersion && (
          <AdminButton variant="ghost" size="xs" disabled={remove.isPending} onClick={() => deleteVersion(version)}>
            删除
          </AdminButton>
        )}
        <AdminButton variant="secondary" size="xs" disabled={revert.isPending} onClick={() => revertTo(version)}>
          回滚到此版本
        </AdminButton>
      </div>
      <TextBlock className="max-h-40">{content}</TextBlock>
    </li>
  );
  return (
    <AdminQueryState
      query={versions}
      loading={<AdminLoadingState message="加载中…" />}
      empty={<AdminEmptyState title="暂无历史版本（尚未编辑过）" />}
    >
      {(list) => <ol className="space-y-4">{list.map(entry)}</ol>}
    </AdminQueryState>
  );
}
