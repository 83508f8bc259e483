import { Plus, Upload } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDialog } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import { TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { AdminPromptMode } from '#core/api/admin/promptModes.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { PromptModeCard } from './PromptModeCard.tsx';
import { CreatePromptModeForm, ImportPromptModeForm } from './promptModeForms.tsx';
import {
  ADMIN_PROMPT_MODE_CATEGORY_LABELS,
  useAdminPromptModes,
  useDeleteAdminPromptMode,
  useSetAdminPromptModePublic,
} from './promptModeQueries.ts';

export function AdminPromptModes() {
  const modes = useAdminPromptModes();
  const setPublic = useSetAdminPromptModePublic();
  const remove = useDeleteAdminPromptMode();
  const [notice, showNotice] = usePageNotice(3000, 'prompt-modes-toast');
  const [dialog, setDialog] = useState<'create' | 'import' | null>(null);
  const [shown, setShown] = useState<AdminPromptMode | null>(null);
  const [deletedId, setDeletedId] = useState<string | null>(null);
  const closeDialog = () => setDialog(null);
  function finish(message: string) {
    closeDialog();
    showNotice(message);
  }
  const formDialog = { onClose: closeDialog, isDismissible: false, className: 'max-h-[85dvh] max-w-xl' };

  return (
    <AdminPage
      testId="admin-prompt-modes"
      title="提示词模式"
      description="管理可复用的发言风格 / 回复格式 / 人设叠加模式，支持创建与纯文本导入。"
      actions={
        <>
          <AdminButton variant="secondary" data-testid="prompt-modes-import-btn" onClick={() => setDialog('import')}>
            <Upload />
            导入纯文本
          </AdminButton>
          <AdminButton data-testid="prompt-modes-create-btn" onClick={() => setDialog('create')}>
            <Plus />
            创建模式
          </AdminButton>
        </>
      }
    >
      <AdminQueryState
        query={modes}
        loading={<AdminLoadingState testId="prompt-modes-loading" />}
        empty={
          <AdminEmptyState
            testId="prompt-modes-empty"
            title="暂无模式"
            description="点击右上角按钮创建或导入提示词模式"
          />
        }
      >
        {(list) => (
          <ul data-testid="prompt-modes-list" className="divide-y rounded-lg border">
            {list.map((mode) => (
              <PromptModeCard
                key={mode.id}
                mode={mode}
                onToggle={() =>
                  setPublic.mutate(
                    { id: mode.id, isPublic: !mode.isPublic },
                    { onSuccess: () => showNotice('已更新公开状态') },
                  )
                }
                onDetail={() => setShown(mode)}
                onDelete={() => setDeletedId(mode.id)}
              />
            ))}
          </ul>
        )}
      </AdminQueryState>

      <AdminDialog
        {...formDialog}
        isOpen={dialog === 'create'}
        title="创建提示词模式"
        testId="prompt-modes-create-modal"
      >
        <CreatePromptModeForm onDone={finish} onCancel={closeDialog} />
      </AdminDialog>
      <AdminDialog
        {...formDialog}
        isOpen={dialog === 'import'}
        title="导入纯文本模式"
        testId="prompt-modes-import-modal"
      >
        <ImportPromptModeForm onDone={finish} onCancel={closeDialog} />
      </AdminDialog>
      <AdminDialog
        isOpen={shown !== null}
        onClose={() => setShown(null)}
        title={shown?.name}
        description={
          shown && `${ADMIN_PROMPT_MODE_CATEGORY_LABELS.label(shown.category)} · ${shown.estimatedTokens} tokens`
        }
        testId="prompt-modes-detail-modal"
        className="max-w-xl"
      >
        <TextBlock>{shown?.content}</TextBlock>
      </AdminDialog>
      <ConfirmDialog
        isOpen={deletedId !== null}
        onClose={() => setDeletedId(null)}
        onConfirm={() => {
          if (deletedId) remove.mutate(deletedId, { onSuccess: () => showNotice('模式已删除') });
          setDeletedId(null);
        }}
        title="删除模式"
        description="确认删除该提示词模式？"
        confirmLabel="删除"
        confirmVariant="destructive"
        cancelLabel="取消"
      />
      {notice}
    </AdminPage>
  );
}
