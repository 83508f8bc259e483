import { useState } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminTextField } from '#admin/frame/widgets/AdminField.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { smtpErrorText, useSendSmtpTestMail } from './smtpQueries.ts';

export function SmtpTestMail({ hasAccount }: { hasAccount: boolean }) {
  const [recipient, setRecipient] = useState('');
  const send = useSendSmtpTestMail({ errorToast: false });
  return (
    <div className="space-y-2 border-t pt-4">
      <h3 className="text-xs">测试发送</h3>
      <div className="flex flex-wrap items-end gap-2">
        <AdminTextField
          label="接收测试邮件的邮箱地址"
          type="email"
          placeholder="you@example.com"
          testId="smtp-test-email"
          value={recipient}
          onValueChange={setRecipient}
          className="grow"
        />
        <AdminButton
          variant="secondary"
          data-testid="smtp-test-send"
          disabled={send.isPending || !hasAccount || !recipient.trim()}
          onClick={() => send.mutate(recipient.trim())}
        >
          {send.isPending && <Spinner />}
          发送测试邮件
        </AdminButton>
      </div>
      <div role="status">
        {send.isSuccess && (
          <AdminBadge variant="success" data-testid="smtp-test-success">
            测试邮件发送成功
          </AdminBadge>
        )}
        {send.isError && (
          <AdminBadge variant="destructive" data-testid="smtp-test-error" className="whitespace-normal">
            {smtpErrorText(send.error)}
          </AdminBadge>
        )}
      </div>
    </div>
  );
}
