import { formatCount } from '#admin/frame/formats.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminStatCard, AdminStatGrid } from '#admin/frame/widgets/AdminStatCard.tsx';
import type { UserModelConfigSummary } from '#core/api/admin/usage.ts';

interface UserModelConfigDetailsProps {
  user: UserModelConfigSummary;
  sceneName: (key: string) => string;
}

const Entry = ({ name, badge, lines }: { name: string; badge: string; lines: string[] }) => (
  <div className="space-y-0.5 rounded-lg border p-3">
    <p className="font-medium">
      {name} <AdminBadge>{badge}</AdminBadge>
    </p>
    {lines.map((line, index) => (
      <p key={index} className="text-muted truncate font-mono">
        {line}
      </p>
    ))}
  </div>
);

export const UserModelConfigDetails = ({ user, sceneName }: UserModelConfigDetailsProps) => (
  <div className="space-y-5">
    <AdminStatGrid>
      <AdminStatCard title="调用次数" value={formatCount(user.callCount)} />
      <AdminStatCard title="Tokens" value={formatCount(user.totalTokens)} />
      <AdminStatCard title="套餐数" value={formatCount(user.selectedPackageCount)} />
    </AdminStatGrid>
    <AdminPanel isBare title="自定义供应商">
      {user.customProviders.map(({ providerId, providerName, modelName, baseUrl }, index) => (
        <Entry key={index} name={providerName} badge={providerId} lines={[modelName, baseUrl]} />
      ))}
      {!user.customProviders.length && <p className="text-muted">未配置自定义供应商</p>}
    </AdminPanel>
    <AdminPanel isBare title="套餐选择">
      {user.selectedPackages.map(({ executionTargetKey: key, packageName }) => (
        <Entry key={key} name={sceneName(key)} badge={packageName} lines={[key]} />
      ))}
      {!user.selectedPackages.length && <p className="text-muted">未选择模型套餐</p>}
    </AdminPanel>
  </div>
);
