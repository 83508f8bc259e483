import { type ComponentProps, useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminDialog, AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import type { AdminUserDetailRecord, AdminUserStatus } from '#core/api/admin/users.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { ConfirmDialog } from '#shell/overlays/ConfirmDialog.tsx';
import { useForceLogoutAdminUser, useUpdateAdminUserStatus } from './accountMutations.ts';

interface AccountActionProps {
  user: AdminUserDetailRecord;
  disabled: boolean;
  onNotice: (message: string) => void;
}

/** By the status that the account is to get. */
const STATUS_CHANGES = {
  SUSPENDED: {
    title: '停用账号',
    description: '停用后会立即强制下线，并阻止该用户继续登录。',
    placeholder: '例如：违规操作或安全风险',
    confirmLabel: '确认停用',
    doneText: '账号已停用并强制下线。',
  },
  ACTIVE: {
    title: '恢复账号',
    description: '恢复后该用户可以重新登录并刷新会话。',
    placeholder: '例如：申诉通过或误停用恢复',
    confirmLabel: '确认恢复',
    doneText: '账号已恢复。',
  },
};

const REASON_ID = 'admin-user-detail-status-reason';

export function StatusButton({ user, disabled, onNotice }: AccountActionProps) {
  const update = useUpdateAdminUserStatus({ errorToast: false });
  const nextStatus = user.status === 'ACTIVE' ? 'SUSPENDED' : 'ACTIVE';
  const [isOpen, setIsOpen] = useState(false);
  // Fixed at the opening: a refetch must not turn the question into its opposite.
  const [status, setStatus] = useState<AdminUserStatus>(nextStatus);
  const change = STATUS_CHANGES[status];

  const open = () => {
    setStatus(nextStatus);
    setIsOpen(true);
  };
  const close = () => setIsOpen(false);
  const submit = async (reason: string) => {
    try {
      await update.mutateAsync({ id: user.id, status, reason });
      close();
      onNotice(change.doneText);
    } catch (error) {
      onNotice(reasonOf(error, '处理失败，请稍后重试。'));
    }
  };

  return (
    <>
      <AdminButton
        variant={nextStatus === 'SUSPENDED' ? 'secondary' : 'default'}
        data-testid="admin-user-detail-status-btn"
        disabled={disabled || update.isPending}
        onClick={open}
      >
        {STATUS_CHANGES[nextStatus].title}
      </AdminButton>
      <AdminDialog
        isOpen={isOpen}
        onClose={close}
        title={change.title}
        description={change.description}
        testId="admin-user-detail-status-dialog"
      >
        <ReasonForm
          placeholder={change.placeholder}
          submitLabel={change.confirmLabel}
          submitVariant={status === 'SUSPENDED' ? 'destructive' : 'default'}
          isPending={update.isPending}
          onSubmit={(reason) => void submit(reason)}
          onCancel={close}
        />
      </AdminDialog>
    </>
  );
}

interface ReasonFormProps extends Pick<
  ComponentProps<typeof AdminForm>,
  'submitLabel' | 'submitVariant' | 'isPending' | 'onCancel'
> {
  placeholder: string;
  onSubmit: (reason: string) => void;
}

function ReasonForm({ placeholder, onSubmit, ...form }: ReasonFormProps) {
  const { values, set } = useRecordDraft({ reason: '' });
  const reason = values.reason.trim();
  return (
    <AdminForm
      {...form}
      onSubmit={() => onSubmit(reason)}
      canSubmit={reason !== ''}
      submitTestId="admin-user-detail-status-confirm"
    >
      <AdminField label="处理原因">
        <AdminInput
          autoFocus
          id={REASON_ID}
          data-testid={REASON_ID}
          placeholder={placeholder}
          value={values.reason}
          onChange={(event) => set('reason', event.target.value)}
        />
      </AdminField>
    </AdminForm>
  );
}

export function ForceLogoutButton({ user, disabled, onNotice }: AccountActionProps) {
  const logout = useForceLogoutAdminUser({ errorToast: false });
  const [isAsking, setIsAsking] = useState(false);
  const confirm = async () => {
    setIsAsking(false);
    try {
      const { invalidatedSessions } = await logout.mutateAsync({ id: user.id });
      onNotice(`已使 ${invalidatedSessions} 个会话失效。`);
    } catch (error) {
      onNotice(reasonOf(error, '强制登出失败，请稍后重试。'));
    }
  };
  return (
    <>
      <AdminButton
        variant="ghost"
        data-testid="admin-user-detail-logout-btn"
        disabled={disabled || logout.isPending}
        onClick={() => setIsAsking(true)}
      >
        强制用户下线
      </AdminButton>
      <ConfirmDialog
        isOpen={isAsking}
        onClose={() => setIsAsking(false)}
        onConfirm={() => void confirm()}
        title="强制用户下线"
        description="确认强制该用户退出所有设备登录状态吗？"
        confirmLabel="确认下线"
        confirmVariant="destructive"
        cancelLabel="取消"
        confirmTestId="admin-user-detail-logout-confirm"
        cancelTestId="admin-user-detail-logout-cancel"
      />
    </>
  );
}
