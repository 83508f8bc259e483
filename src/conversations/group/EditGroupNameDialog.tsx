import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { FormDialog } from '#shell/overlays/FormDialog.tsx';
import { Input } from '#shell/ui/Input.tsx';

const GROUP_NAME_MAX_LENGTH = 50;

interface EditGroupNameDialogProps {
  isOpen: boolean;
  onClose: () => void;
  currentName: string;
  isPending: boolean;
  onSave: (name: string) => void;
}

/** Stays open until the name has been saved. */
export function EditGroupNameDialog({ isOpen, onClose, currentName, isPending, onSave }: EditGroupNameDialogProps) {
  const draft = useRecordDraft({ text: currentName }, isOpen);
  const { text } = draft.values;
  const name = text.trim();
  return (
    <FormDialog
      isOpen={isOpen}
      onClose={onClose}
      title="修改群名称"
      onSubmit={() => onSave(name)}
      canSubmit={name !== '' && name !== currentName.trim()}
      isPending={isPending}
      submitLabel="确定"
      cancelLabel="取消"
      testId="edit-group-name-desktop-dialog"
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
    </FormDialog>
  );
}
