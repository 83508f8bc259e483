import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminInput, AdminTextArea } from '#admin/frame/widgets/AdminInput.tsx';
import type { GlobalPromptSlot } from '#core/api/admin/globalPrompts.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { useResetAdminGlobalPrompt, useSaveAdminGlobalPrompt } from './globalPromptQueries.ts';
import { toSlotTextForm } from './slotForms.ts';

interface SlotTextEditorProps {
  slot: GlobalPromptSlot;
  save: ReturnType<typeof useSaveAdminGlobalPrompt>;
  onNotice: (message: string) => void;
}

export function SlotTextEditor({ slot, save, onNotice }: SlotTextEditorProps) {
  const { slotKey } = slot;
  const draft = useRecordDraft(toSlotTextForm(slot), { storageKey: `prompt text ${slotKey}` });
  const { values, set, mergeInto } = draft;
  const { content, note } = values;
  const isTextChanged = 'content' in draft.changes;
  const undo = () => draft.drop({ content });
  const reset = useResetAdminGlobalPrompt();

  const saveDraft = () =>
    draft.markSavedAfter(save.mutateAsync({ slotKey, mergeInto }, { onSuccess: () => onNotice('已保存并生效') }));
  function resetToDefault() {
    if (!window.confirm('确定恢复为默认值？当前编辑内容将被覆盖（历史版本仍保留）。')) return;
    const onSuccess = () => {
      undo();
      onNotice('已恢复默认值');
    };
    reset.mutate(slotKey, { onSuccess });
  }

  return (
    <>
      <AdminTextArea
        aria-label={slot.title}
        rows={4}
        spellCheck={false}
        value={content}
        onChange={(event) => set('content', event.target.value)}
        className="field-sizing-content max-h-[70dvh] min-h-24 resize-y font-mono leading-relaxed"
      />
      <div className="flex flex-wrap items-center justify-end gap-2">
        <AdminInput
          aria-label="本次修改备注"
          placeholder="本次修改备注（可选，记入版本历史）"
          value={note}
          onChange={(event) => set('note', event.target.value)}
          className="w-auto grow basis-64"
        />
        {isTextChanged && (
          <AdminButton variant="ghost" onClick={undo}>
            撤销
          </AdminButton>
        )}
        {slot.customized && (
          <AdminButton
            variant="ghost"
            disabled={reset.isPending}
            onClick={resetToDefault}
            className="text-destructive hover:text-destructive"
          >
            恢复默认
          </AdminButton>
        )}
        <AdminButton
          variant={isTextChanged ? 'default' : 'secondary'}
          disabled={!isTextChanged || save.isPending}
          onClick={saveDraft}
        >
          {save.isPending ? '保存中…' : '保存并生效'}
        </AdminButton>
      </div>
    </>
  );
}
