import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { continueDraft, dropDraft } from './cloudDraft.ts';
import { useWorkspace, useWorkspaceValue } from './workspaceContext.ts';

/** Closed without an answer, it leaves both the page and the draft as they are. */
export function DraftConflictDialog() {
  const { visit, update } = useWorkspace();
  const draft = useWorkspaceValue((state) => state.offeredDraft);
  const isActive = usePageIsActive();
  const close = () => update({ offeredDraft: null });
  return (
    <Dialog isOpen={isActive && draft !== null} onClose={close}>
      <OverlayHeader
        title="发现未完成的草稿"
        description='你有一份之前未完成的角色草稿，是否继续编辑？选择"重新开始"将丢弃草稿。'
        onClose={close}
      />
      <div className="mt-6 grid grid-cols-2 gap-3">
        <Button variant="secondary" data-testid="conflict-start-fresh" onClick={() => draft && dropDraft(visit, draft)}>
          重新开始
        </Button>
        <Button data-testid="conflict-continue-draft" onClick={() => draft && continueDraft(visit, draft)}>
          继续编辑草稿
        </Button>
      </div>
    </Dialog>
  );
}
