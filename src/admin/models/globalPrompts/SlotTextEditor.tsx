import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminInput, AdminTextArea } from '#admin/frame/widgets/AdminInput.tsx';
import type { GlobalPromptSlot } from '#core/api/admin/globalPrompts.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { useResetAdminGlobalPrompt, useSaveAdminGlobalPrompt } from './globalPromptQueries.ts';

interface SlotTextEditorProps {
  slot: GlobalPromptSlot;
  save: ReturnType<typeof useSaveAdminGlobalPrompt>;
  onNotice: (message: string) => void;
}

export function SlotTextEditor({ slot, save, onNotice }: SlotTextEditorProps) {
  const { slotKey } = slot;
  const draft = useRecordDraft({ content: slot.content });
  const [note, setNote] = useState('');
  const reset = useResetAdminGlobalPrompt();
  const { content } = draft.values;

  function saveDraft() {
    const onSuccess = () => {
      draft.markSaved({ content });
      setNote((latest) => (latest === note ? '' : latest));
      onNotice('已保存并生效');
    };
    save.mutate({ slotKey, content, note: note || undefined }, { onSuccess });
  }
  function resetToDefault() {
    if (!window.confirm('确定恢复为默认值？当前编辑内容将被覆盖（历史版本仍保留）。')) return;
    const onSuccess = () => {
      draft.reset();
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
        onChange={(event) => draft.set('content', event.target.value)}
        className="field-sizing-content max-h-[70dvh] min-h-24 resize-y font-mono leading-relaxed"
      />
      <div className="flex flex-wrap items-center justify-end gap-2">
        <AdminInput
          aria-label="本次修改备注"
          placeholder="本次修改备注（可选，记入版本历史）"
          value={note}
          onChange={(event) => setNote(event.target.value)}
          className="w-auto grow basis-64"
        />
        {draft.isDirty && (
          <AdminButton variant="ghost" onClick={draft.reset}>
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
          variant={draft.isDirty ? 'default' : 'secondary'}
          disabled={!draft.isDirty || save.isPending}
          onClick={saveDraft}
        >
          {save.isPending ? '保存中…' : '保存并生效'}
        </AdminButton>
      </div>
    </>
  );
}
