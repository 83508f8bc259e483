import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { ConfirmDialog } from '../overlays/ConfirmDialog.tsx';
import { EditConflicts } from './EditConflicts.tsx';
import { discardAndLeave, FormScopeContext, UnsavedForms } from './unsavedForms.ts';

interface FormScopeProps {
  id: string;
  /** Instead of above them: the children contain `EditConflicts`. */
  childrenRenderConflicts?: boolean;
  children: ReactNode;
}

/**
 * Wraps the forms of a page, drawer or dialog, or a single inline form. `confirmLeave` with its `id` asks before their
 * unsaved edits are lost.
 */
export const FormScope = ({ id, childrenRenderConflicts, children }: FormScopeProps) => (
  <FormScopeContext value={id}>
    {!childrenRenderConflicts && <EditConflicts />}
    {children}
    <LeaveQuestion scope={id} />
  </FormScopeContext>
);

function LeaveQuestion({ scope }: { scope: string }) {
  const isAsking = useStore(UnsavedForms, (state) => state.leaving?.scope === scope);
  return (
    <ConfirmDialog
      isOpen={isAsking}
      title="放弃未保存的内容？"
      description="刚才写的内容还没有保存，关闭后就没有了。"
      cancelLabel="继续编辑"
      confirmLabel="放弃"
      confirmVariant="destructive"
      onClose={() => UnsavedForms.setState({ leaving: undefined })}
      onConfirm={discardAndLeave}
    />
  );
}
