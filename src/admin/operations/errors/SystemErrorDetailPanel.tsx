import { CircleAlert } from 'lucide-react';
import { formatChineseDateTime } from '#admin/frame/formats.ts';
import { AdminFacts } from '#admin/frame/widgets/AdminFacts.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { CopyButton } from '#admin/frame/widgets/CopyButton.tsx';
import { JsonBlock, TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import type { AppErrorRecord } from '#core/api/admin/errorMonitor.ts';
import { FeishuStatusBadge, LevelBadge, requestOf } from './errorLabels.tsx';

export const SystemErrorDetailPanel = ({
  error,
  onClose,
}: {
  error: AppErrorRecord | undefined;
  onClose: () => void;
}) => (
  <AdminSideDrawer
    isOpen={error !== undefined}
    onClose={onClose}
    width="min(672px, 100%)"
    testId="em-app-detail"
    title={
      <span className="flex items-center gap-2">
        <CircleAlert className="text-destructive size-4" />
        系统错误详情
      </span>
    }
    actions={error && <CopyButton size="icon" label="复制为 JSON" text={JSON.stringify(error, null, 2)} />}
  >
    {error && <ErrorDetails error={error} />}
  </AdminSideDrawer>
);

function ErrorDetails({ error }: { error: AppErrorRecord }) {
  const { message, stack, context = {} } = error;
  const optionalFacts = [
    ['错误码', error.errorCode],
    ['请求', requestOf(error)],
    ['Request ID', error.requestId],
    ['User ID', error.userId],
  ] as const;
  const alert = (
    <>
      <FeishuStatusBadge error={error} /> {error.typeNotifyFeishu ? '已开启自动发送' : '未开启自动发送'}
    </>
  );
  return (
    <div className="flex flex-col gap-5">
      <AdminFacts
        facts={[
          ['ID', error.id],
          ['时间', formatChineseDateTime(error.createdAt)],
          ['级别', <LevelBadge key="level" level={error.level} />],
          ['来源', error.source],
          ['飞书告警', alert],
          ...optionalFacts.filter(([, value]) => value),
        ]}
      />
      <AdminPanel isBare title="错误消息">
        <TextBlock className="max-h-32">{message}</TextBlock>
      </AdminPanel>
      {stack && (
        <AdminPanel isBare title="Stack Trace">
          <TextBlock className="max-h-96">{stack}</TextBlock>
        </AdminPanel>
      )}
      {Object.keys(context).length > 0 && (
        <AdminPanel isBare title="上下文">
          <JsonBlock value={context} className="max-h-64" />
        </AdminPanel>
      )}
    </div>
  );
}
