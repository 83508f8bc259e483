import type { UseMutationResult } from '@tanstack/react-query';
import { type MergeInto, useRecordDraft } from '#shell/forms/useRecordDraft.ts';

interface RowFormOptions<Fields> {
  /** Tells its unsaved text from that of other forms. */
  name: string;
  /** Without one, the form makes a new row. */
  id: string | undefined;
  create: UseMutationResult<unknown, Error, Fields>;
  update: UseMutationResult<unknown, Error, { id: string; mergeInto: MergeInto<Fields> }>;
  onClose: () => void;
}

/**
 * For a form that opens on the page, beside its list. What is typed comes back if the page is left by the menu.
 * `form` holds the props of the `AdminForm`.
 */
export function useRowForm<Fields extends object>(row: Fields, options: RowFormOptions<NoInfer<Fields>>) {
  const { name, id, create, update, onClose } = options;
  const draft = useRecordDraft(row, { storageKey: `${name} ${id ?? 'new'}` });
  const { values, set, mergeInto } = draft;

  function onSubmit() {
    const onSuccess = onClose;
    if (id) draft.markSavedAfter(update.mutateAsync({ id, mergeInto }, { onSuccess }));
    else draft.resetAfter(create.mutateAsync(values, { onSuccess }));
  }
  function onCancel() {
    draft.reset();
    onClose();
  }
  return { values, set, form: { onSubmit, onCancel, isPending: draft.isSaving } };
}
