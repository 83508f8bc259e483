import { Pencil, Trash } from 'lucide-react';
import { formatAdminDate } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminSection, AdminSections } from '#admin/frame/widgets/AdminSection.tsx';
import { CopyButton } from '#admin/frame/widgets/CopyButton.tsx';
import type { SystemApiKey } from '#core/api/admin/apiKeys.ts';

export const CreatedKeyNotice = ({ plainKey, onDismiss }: { plainKey: string; onDismiss: () => void }) => (
  <div role="status" className="bg-warning-soft flex flex-col items-start gap-2 rounded-lg p-4 text-xs">
    <p className="text-warning font-medium">密钥已创建，请立即复制保存（关闭后无法再次查看）：</p>
    <div className="bg-surface flex max-w-full items-center gap-2 rounded-md py-1 pr-1 pl-2.5">
      <code className="min-w-0 break-all select-all">{plainKey}</code>
      <CopyButton text={plainKey} label="复制密钥" />
    </div>
    <AdminButton variant="secondary" size="xs" onClick={onDismiss}>
      我已保存，关闭提示
    </AdminButton>
  </div>
);

interface ActiveKeyProps {
  apiKey: SystemApiKey;
  onEdit: () => void;
  onRevoke: () => void;
}

export function ActiveKey({ apiKey, onEdit, onRevoke }: ActiveKeyProps) {
  const { id, name, keyPrefix, scopes, createdAt, lastUsedAt, expiresAt } = apiKey;
  return (
    <>
      <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
        <div className="min-w-0 grow basis-40 wrap-anywhere">
          <h2 className="text-2sm font-medium">{name}</h2>
          <p className="text-muted font-mono">{keyPrefix}...</p>
        </div>
        <div className="flex min-w-0 flex-wrap items-center gap-1">
          {scopes.map((scope) => (
            <AdminBadge key={scope} variant="accent">
              {scope}
            </AdminBadge>
          ))}
          <AdminIconButton label="编辑密钥" icon={Pencil} data-testid={`edit-api-key-${id}`} onClick={onEdit} />
          <AdminIconButton
            label="撤销密钥"
            icon={Trash}
            isDestructive
            data-testid={`revoke-api-key-${id}`}
            onClick={onRevoke}
          />
        </div>
      </div>
      <p className="text-2xs text-muted mt-2 flex flex-wrap gap-x-4 tabular-nums">
        <span>创建于 {formatAdminDate(createdAt)}</span>
        {lastUsedAt && <span>最后使用 {formatAdminDate(lastUsedAt)}</span>}
        {expiresAt && <span>过期于 {formatAdminDate(expiresAt)}</span>}
      </p>
    </>
  );
}

export const RevokedKeys = ({ keys }: { keys: SystemApiKey[] }) => (
  <AdminSections className="text-muted">
    <AdminSection title={`已撤销的密钥 (${keys.length})`}>
      <ul className="space-y-2 text-xs">
        {keys.map(({ id, name, keyPrefix }) => (
          <li key={id} className="flex flex-wrap items-center gap-x-3 wrap-anywhere">
            <s>{name}</s>
            <span className="mr-auto font-mono">{keyPrefix}...</span>
            <AdminBadge variant="destructive">已撤销</AdminBadge>
          </li>
        ))}
      </ul>
    </AdminSection>
  </AdminSections>
);
