import { useMutation } from '@tanstack/react-query';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { Dialog } from '#shell/overlays/Dialog.tsx';
import { DialogForm } from '#shell/overlays/FormDialog.tsx';
import { Input } from '#shell/ui/Input.tsx';
import { renameGroupMutation } from './groupQueries.ts';

const GROUP_NAME_MAX_LENGTH = 50;

interface EditGroupNameProps {
  onClose: () => void;
  conversationId: string;
  currentName: string;
}

/** Stays open until the name has been saved. */
export const EditGroupNameDialog = ({ isOpen, ...form }: EditGroupNameProps & { isOpen: boolean }) => (
  <Dialog isOpen={isOpen} onClose={form.onClose} data-testid="edit-group-name-desktop-dialog">
    <EditGroupName {...form} />
  </Dialog>
);

function EditGroupName({ onClose, conversationId, currentName }: EditGroupNameProps) {
  const draft = useRecordDraft({ text: currentName });
  const rename = useMutation(renameGroupMutation(conversationId));
  const { text } = draft.values;
  const name = text.trim();
  return (
    <DialogForm
      onClose={onClose}
      title="修改群名称"
      onSubmit={() => rename.mutate(name, { onSuccess: onClose })}
      canSubmit={name !== '' && name !== currentName.trim()}
      isPending={rename.isPending}
      submitLabel="确定"
      cancelLabel="取消"
      submitTestId="edit-group-name-confirm"
    >
      <div>
        <Input
          autoFocus
          aria-label="群名称"
          placeholder="输入群名称"
          data-testid="edit-group-name-input"
          maxLength={GROUP_NAME_MAX_LENGTH}
          value={text}
          onChange={({ target }) => draft.set('text', target.value)}
        />
        <p className="text-muted mt-1.5 text-right text-xs tabular-nums">
          {text.length}/{GROUP_NAME_MAX_LENGTH}
        </p>
      </div>
    </DialogForm>
  );
}
