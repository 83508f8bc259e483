import { ImageIcon } from 'lucide-react';
import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { UserFeedback } from '#core/api/feedback.ts';

export const feedbackTypes = labelTable({
  product_issue: '产品问题',
  bad_experience: '体验不好',
  content_quality: '内容质量',
  bug_report: 'Bug / 异常',
  feature_request: '功能建议',
  other: '其他',
});

export const feedbackStatuses = labelTable({
  new: ['待处理', 'destructive'],
  processing: ['处理中', 'warning'],
  resolved: ['已处理', 'success'],
});

export const feedbackColumns = (onView: (id: string) => void): AdminColumn<UserFeedback>[] => [
  {
    id: 'createdAt',
    header: '提交时间',
    cell: ({ createdAt, platform }) => <TwoLines first={formatAdminDateTime(createdAt)} second={platform} />,
  },
  {
    id: 'user',
    header: '用户',
    className: 'max-w-36',
    cell: ({ userLabel, userId }) => (
      <TwoLines first={userLabel} second={<span className="font-mono">{userId}</span>} />
    ),
  },
  {
    id: 'type',
    header: '反馈类型',
    className: 'max-w-36',
    cell: ({ feedbackType, source }) => (
      <TwoLines first={<feedbackTypes.Badge value={feedbackType} />} second={source} />
    ),
  },
  {
    id: 'content',
    header: '反馈内容',
    className: 'min-w-56',
    cell: ({ content, pagePath }) => (
      <TwoLines
        first={<p className="line-clamp-2 wrap-anywhere whitespace-normal">{content || '未填写补充说明'}</p>}
        second={pagePath}
      />
    ),
  },
  {
    id: 'attachments',
    header: '截图',
    cell: ({ attachments }) => (
      <span className="flex items-center gap-1 tabular-nums">
        <ImageIcon className="text-muted size-3.5" />
        {attachments.length}
      </span>
    ),
  },
  { id: 'status', header: '处理状态', cell: ({ status }) => <feedbackStatuses.Badge value={status} /> },
  {
    id: 'actions',
    header: '操作',
    align: 'right',
    cell: ({ id }) => (
      <AdminButton variant="ghost" size="xs" onClick={() => onView(id)}>
        查看详情
      </AdminButton>
    ),
  },
];
