import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AppErrorRecord } from '#core/api/admin/errorMonitor.ts';

export const LLM_ERROR_CATEGORIES = labelTable({
  parse: ['输出解析异常', 'accent'],
  provider: ['调用失败', 'destructive'],
  timeout: ['超时', 'warning'],
  config: ['配置错误', 'warning'],
  interrupted: '正常中断',
  other: '其他',
});

export const APP_ERROR_SOURCE_OPTIONS = [
  { value: '', label: '全部来源' },
  { value: 'server', label: 'server (HTTP)' },
  { value: 'agent', label: 'agent' },
  { value: 'queue', label: 'queue worker' },
  { value: 'cron', label: 'cron' },
  { value: 'client', label: 'client 上报' },
];

const deliveries = labelTable({
  pending: ['待发送', 'warning'],
  sent: ['已发送', 'success'],
  failed: ['发送失败', 'destructive'],
});

export const FeishuStatusBadge = ({ error }: { error: AppErrorRecord }) =>
  error.feishuDeliveryStatus === 'skipped' ? (
    <AdminBadge>{error.typeNotifyFeishu ? '未触发' : '未开启'}</AdminBadge>
  ) : (
    <deliveries.Badge value={error.feishuDeliveryStatus} />
  );

export const LevelBadge = ({ level }: { level: string }) => (
  <AdminBadge variant={level === 'error' ? 'destructive' : 'warning'}>{level.toUpperCase()}</AdminBadge>
);

export const requestOf = ({ requestMethod = '', requestPath }: AppErrorRecord) =>
  requestPath && `${requestMethod} ${requestPath}`.trim();
