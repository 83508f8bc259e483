import { type KeyboardEvent, useState } from 'react';
import { saveErrorText } from '#admin/frame/data/adminMutation.ts';
import { MESSAGE_VERDICTS } from '#admin/frame/traces/verdicts.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { isComposing } from '#shell/ui/isComposing.ts';
import { toAnnotationForm, useAdminMessageAnnotations, useSaveAdminMessageAnnotation } from './inspectorQueries.ts';

const chosenStyles = {
  success: 'border-success/40 bg-success-soft text-success',
  info: 'border-accent/40 bg-accent-soft text-accent',
  warning: 'border-warning/40 bg-warning-soft text-warning',
  destructive: 'border-destructive/40 bg-destructive-soft text-destructive',
};

/** Asks for the annotation only once its message has come into view. */
export function MessageAnnotationBar({ messageId, hasBeenSeen }: { messageId: string; hasBeenSeen: boolean }) {
  const annotations = useAdminMessageAnnotations(messageId, hasBeenSeen);
  const save = useSaveAdminMessageAnnotation({ errorToast: false });
  const [current] = annotations.data ?? [];
  const draft = useRecordDraft(toAnnotationForm(current), { storageKey: `note ${messageId}` });
  const [isOpen, setIsOpen] = useState(false);
  const isEditing = isOpen || draft.isDirty;
  const isBusy = save.isPending || !annotations.data || annotations.isFetching;
  const failure = saveErrorText(save.error, '未知错误', '保存失败：');
  const onSuccess = () => setIsOpen(false);

  const judge = (verdict: string) =>
    save.mutate({ messageId, change: (stored) => ({ ...stored, verdict }) }, { onSuccess });
  function saveNote() {
    if (!current || save.isPending) return;
    draft.markSavedAfter(save.mutateAsync({ messageId, change: draft.mergeInto }, { onSuccess }));
  }
  function cancel() {
    draft.reset();
    setIsOpen(false);
  }
  function onKeyDown({ key, nativeEvent }: KeyboardEvent) {
    if (isComposing(nativeEvent)) return;
    if (key === 'Enter') saveNote();
    if (key === 'Escape') cancel();
  }

  return (
    <div data-testid={`admin-conv-msg-annotation-${messageId}`} className="text-2xs flex flex-wrap items-center gap-1">
      <span className="text-muted">评价：</span>
      {MESSAGE_VERDICTS.map(({ key, mark, label, tone }) => (
        <AdminButton
          key={key}
          variant="ghost"
          size="xs"
          title={label}
          aria-pressed={key === current?.verdict}
          data-testid={`admin-conv-msg-verdict-${messageId}-${key}`}
          disabled={isBusy}
          onClick={() => judge(key)}
          className={key === current?.verdict ? chosenStyles[tone] : undefined}
        >
          {mark} {label}
        </AdminButton>
      ))}
      {current && !isEditing && (
        <AdminButton
          variant="link"
          size="xs"
          data-testid={`admin-conv-msg-edit-note-${messageId}`}
          onClick={() => setIsOpen(true)}
        >
          {current.note ? '改备注' : '加备注'}
        </AdminButton>
      )}
      {annotations.isLoading && <span className="text-muted">…</span>}
      {annotations.isError && (
        <AdminButton variant="link" size="xs" onClick={() => annotations.refetch()} className="text-destructive">
          加载失败，重试
        </AdminButton>
      )}
      {failure && (
        <span role="alert" className="text-destructive">
          {failure}
        </span>
      )}
      {current?.note && !isEditing && <p className="text-muted w-full">备注：{current.note}</p>}
      {isEditing && (
        <div className="my-1 flex w-full max-w-xl gap-1">
          <AdminInput
            autoFocus
            aria-label="备注"
            placeholder="写点备注（可选）"
            data-testid={`admin-conv-msg-note-input-${messageId}`}
            value={draft.values.note}
            onChange={(event) => draft.set('note', event.target.value)}
            onKeyDown={onKeyDown}
          />
          <AdminButton disabled={save.isPending} onClick={saveNote}>
            保存
          </AdminButton>
          <AdminButton variant="ghost" onClick={cancel}>
            取消
          </AdminButton>
        </div>
      )}
    </div>
  );
}
