import { LeaveDialog } from '#shell/forms/LeaveDialog.tsx';
import type { LeaveDialogState } from '#shell/forms/useLeaveGuard.ts';
import { getDraftLeaveCopy } from './draftCopy.ts';
import type { DraftPlace } from './draftKeeper.ts';

interface DraftLeaveDialogProps extends LeaveDialogState {
  persistence: DraftPlace | null;
  lastSavedAt: number | null;
}

const testIds = {
  title: 'character-create-draft-leave-title',
  description: 'character-create-draft-leave-description',
  save: 'character-create-draft-leave-save',
  discard: 'character-create-draft-leave-discard',
  cancel: 'character-create-draft-leave-cancel',
};

export const DraftLeaveDialog = ({ persistence, lastSavedAt, ...state }: DraftLeaveDialogProps) => (
  <LeaveDialog
    {...state}
    title="退出前要保存这份草稿吗？"
    description={getDraftLeaveCopy(persistence, lastSavedAt)}
    saveLabel={persistence === 'local' ? '保存到本地并退出' : '保存草稿并退出'}
    savingLabel={persistence === 'local' ? '正在保存到本地…' : '处理中…'}
    discardLabel="不保存，直接退出"
    cancelLabel="继续编辑"
    testIds={testIds}
  />
);
