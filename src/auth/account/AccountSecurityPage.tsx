import { useIsMutating, useMutation, useQuery } from '@tanstack/react-query';
import { KeyRound, LifeBuoy, Mail, MessageCircle, Smartphone } from 'lucide-react';
import { useState, type ComponentProps } from 'react';
import type { AccountSecurity } from '#core/api/account.ts';
import type { VerificationCodeSent } from '#core/api/auth.ts';
import { ApiError, isRefusal } from '#core/http/apiError.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { paths } from '#shell/navigation/paths.ts';
import { useStackNavigation } from '#shell/navigation/useStackNavigation.ts';
import { BindingValue } from '#shell/ui/BindingValue.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { SettingsActionButton } from '#shell/ui/SettingsActionButton.tsx';
import { PageNotice } from '#shell/ui/usePageNotice.tsx';
import {
  accountMutationKey,
  accountSecurityQuery,
  bindContactMutation,
  bindWechatMutation,
  resetPasswordMutation,
  sendBindCodeMutation,
  sendResetCodeMutation,
  setPasswordMutation,
} from './accountQueries.ts';
import { AccountInput, CodeForm } from './CodeForm.tsx';

const contacts = [
  {
    kind: 'phone',
    icon: <Smartphone />,
    title: '手机号',
    subtitle: '用于验证码登录和找回密码',
    input: { placeholder: '输入手机号', type: 'tel', autoComplete: 'tel-national' },
  },
  {
    kind: 'email',
    icon: <Mail />,
    title: '邮箱',
    subtitle: '用于邮箱验证码和找回密码',
    input: { placeholder: '输入邮箱', type: 'email', autoComplete: 'email' },
  },
] as const;

/** Why a change was refused. Errors of the service itself already have a global toast. */
function reasonOf(error: Error) {
  if (error instanceof ApiError) return isRefusal(error) && error.message;
  return '网络连接失败，请检查网络后重试';
}

const codeSent = ({ debugCode }: VerificationCodeSent) => (debugCode ? `验证码：${debugCode}` : '验证码已发送');
const updated = () => '已更新';

/** The page sends one request at a time, and shows the outcome of the last one until the next: a code is typed from it. */
function useOutcome() {
  const [outcome, setOutcome] = useState<ComponentProps<typeof PageNotice>>();
  const showFailure = (error: Error) => setOutcome({ type: 'error', message: reasonOf(error) });
  return {
    outcome: outcome && <PageNotice {...outcome} />,
    isBusy: useIsMutating({ mutationKey: accountMutationKey }) > 0,
    showFailure,
    /** Callbacks for a `mutate`. */
    report: <Answer,>(describe: (answer: Answer) => string) => ({
      onSuccess: (answer: Answer) => setOutcome({ message: describe(answer) }),
      onError: showFailure,
    }),
  };
}

type Page = Omit<ReturnType<typeof useOutcome>, 'outcome'>;

/** How a person signs in, and how they get back in. */
export function AccountSecurityPage() {
  const navigation = useStackNavigation();
  const { outcome, ...page } = useOutcome();
  const security = useQuery(accountSecurityQuery);
  return (
    <StackPage
      title="账号与安全"
      showDesktopHeader
      headerTestId="account-security-title"
      backButtonTestId="account-security-back"
      contentTestId="account-security-content"
      onBack={() => navigation.back({ fallbackPath: paths.settings })}
    >
      {outcome}
      <QueryState query={security} loading={<p className="text-muted text-sm">加载中...</p>}>
        {(data) => (
          <>
            <Bindings security={data} {...page} />
            <Password hasPassword={data.password?.hasPassword ?? false} {...page} />
          </>
        )}
      </QueryState>
    </StackPage>
  );
}

function Bindings({ security, ...page }: Page & { security: AccountSecurity }) {
  const isWechatBound = security.wechat?.bound ?? false;
  const bindWechat = useMutation(bindWechatMutation);
  return (
    <ListSection title="绑定渠道">
      {contacts.map((contact) => (
        <Contact key={contact.kind} contact={contact} value={security[contact.kind]?.masked} {...page} />
      ))}
      <ListRow
        testId="account-security-wechat-row"
        icon={<MessageCircle />}
        title="微信"
        subtitle="用于微信登录"
        meta={isWechatBound ? '已绑定' : '未绑定'}
        trailing={
          <SettingsActionButton
            testId="account-security-wechat-bind"
            disabled={isWechatBound || page.isBusy}
            onClick={() => bindWechat.mutate(undefined, { onError: page.showFailure })}
          >
            绑定
          </SettingsActionButton>
        }
      />
    </ListSection>
  );
}

interface ContactProps extends Page {
  contact: (typeof contacts)[number];
  value?: string | null;
}

function Contact({ contact, value, isBusy, report }: ContactProps) {
  const { kind, icon, title, subtitle, input } = contact;
  const [address, setAddress] = useState('');
  const sendCode = useMutation(sendBindCodeMutation);
  const bind = useMutation(bindContactMutation);
  const testId = `account-security-${kind}`;
  return (
    <div>
      <ListRow
        testId={`${testId}-row`}
        icon={icon}
        title={title}
        subtitle={subtitle}
        meta={<BindingValue value={value} />}
      />
      <CodeForm
        testIds={{ code: `${testId}-code-input`, send: `${testId}-send-code`, confirm: `${testId}-confirm` }}
        confirmLabel="绑定"
        isBusy={isBusy}
        canSend={address !== ''}
        canConfirm={address !== ''}
        onSend={() => sendCode.mutateAsync({ kind, address }, report(codeSent))}
        onConfirm={(verificationCode) => bind.mutate({ kind, address, verificationCode }, report(updated))}
      >
        <AccountInput
          {...input}
          data-testid={`${testId}-input`}
          value={address}
          onChange={(event) => setAddress(event.target.value)}
        />
      </CodeForm>
    </div>
  );
}

function Password({ hasPassword, isBusy, report }: Page & { hasPassword: boolean }) {
  const [currentPassword, setCurrentPassword] = useState('');
  const [newPassword, setNewPassword] = useState('');
  const setPassword = useMutation(setPasswordMutation);
  const sendResetCode = useMutation(sendResetCodeMutation);
  const resetPassword = useMutation(resetPasswordMutation);
  return (
    <ListSection title="密码">
      <div>
        <ListRow
          testId="account-security-password-row"
          icon={<KeyRound />}
          title="登录密码"
          subtitle={hasPassword ? '已设置，可重新设置' : '未设置，可直接设置'}
          meta={<BindingValue value={hasPassword ? '已设置' : null} />}
        />
        <form
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            setPassword.mutate({ ...(currentPassword && { currentPassword }), newPassword }, report(updated));
          }}
          className="space-y-2 px-4 pb-4"
        >
          {hasPassword && (
            <AccountInput
              data-testid="account-security-current-password"
              type="password"
              autoComplete="current-password"
              placeholder="当前密码"
              value={currentPassword}
              onChange={(event) => setCurrentPassword(event.target.value)}
            />
          )}
          <div className="flex items-center gap-2">
            <AccountInput
              data-testid="account-security-new-password"
              type="password"
              autoComplete="new-password"
              placeholder="新密码，至少8位"
              value={newPassword}
              onChange={(event) => setNewPassword(event.target.value)}
            />
            <SettingsActionButton testId="account-security-password-set" disabled={isBusy || !newPassword}>
              保存密码
            </SettingsActionButton>
          </div>
        </form>
      </div>
      <div>
        <ListRow
          testId="account-security-reset-row"
          icon={<LifeBuoy />}
          title="忘记密码"
          subtitle="用已绑定手机号或邮箱验证码重设"
        />
        <CodeForm
          testIds={{
            code: 'account-security-reset-code',
            send: 'account-security-reset-send',
            confirm: 'account-security-reset-confirm',
          }}
          confirmLabel="重设"
          isBusy={isBusy}
          canConfirm={newPassword !== ''}
          onSend={() => sendResetCode.mutateAsync(undefined, report(codeSent))}
          onConfirm={(verificationCode) => resetPassword.mutate({ verificationCode, newPassword }, report(updated))}
        >
          {!newPassword && <p className="text-muted text-xs">新密码填写在上方</p>}
        </CodeForm>
      </div>
    </ListSection>
  );
}
