import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminFacts } from '#admin/frame/widgets/AdminFacts.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminEmptyState, AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import type { UserFeedback } from '#core/api/feedback.ts';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { feedbackStatuses, feedbackTypes } from './feedbackColumns.tsx';
import { useAdminFeedbackDetail, useUpdateFeedbackStatus } from './feedbackQueries.ts';

const notFound = <AdminEmptyState title="未找到反馈详情" />;

export function FeedbackDetailPanel({ id, onClose }: { id: string | null; onClose: () => void }) {
  const detail = useAdminFeedbackDetail(id);
  return (
    <AdminSideDrawer
      isOpen={id !== null}
      onClose={onClose}
      closeLabel="关闭详情"
      title={feedbackTypes.label(detail.data?.feedbackType, '反馈详情')}
    >
      <AdminQueryState query={detail} loading={<AdminLoadingState message="正在加载反馈详情..." />} notFound={notFound}>
        {(feedback) => (feedback ? <FeedbackDetail feedback={feedback} /> : notFound)}
      </AdminQueryState>
    </AdminSideDrawer>
  );
}

function FeedbackDetail({ feedback }: { feedback: UserFeedback }) {
  const { id, attachments, adminNote } = feedback;
  const update = useUpdateFeedbackStatus();
  const markAs = (status: UserFeedback['status']) => ({
    disabled: update.isPending,
    onClick: () => update.mutate({ id, status }),
  });
  return (
    <div className="space-y-5">
      <div className="text-muted space-y-1">
        <p>用户：{feedback.userLabel}</p>
        <p>提交时间：{formatAdminDateTime(feedback.createdAt)}</p>
        <p>页面路径：{feedback.pagePath}</p>
      </div>
      <AdminFacts
        className="*:rounded-lg *:border *:px-3 *:py-2"
        facts={[
          ['反馈类型', feedbackTypes.label(feedback.feedbackType)],
          ['处理状态', feedbackStatuses.label(feedback.status)],
        ]}
      />
      <AdminPanel isBare title="反馈内容">
        <p className="whitespace-pre-wrap">{feedback.content || '用户没有填写补充说明'}</p>
      </AdminPanel>
      {attachments.length > 0 && (
        <AdminPanel isBare title="截图附件">
          <div className="grid grid-cols-2 gap-3">
            {attachments.map(({ fileId, url, originalName }) => (
              <CachedImage
                key={fileId}
                src={url}
                alt={originalName}
                className="bg-raised aspect-square w-full rounded-lg border object-contain"
              />
            ))}
          </div>
        </AdminPanel>
      )}
      {adminNote && (
        <AdminPanel isBare title="处理备注">
          <p className="whitespace-pre-wrap">{adminNote}</p>
        </AdminPanel>
      )}
      <AdminPanel isBare title="状态操作">
        <div className="flex gap-2">
          <AdminButton variant="secondary" {...markAs('processing')}>
            标记处理中
          </AdminButton>
          <AdminButton {...markAs('resolved')}>标记已处理</AdminButton>
        </div>
      </AdminPanel>
    </div>
  );
}
