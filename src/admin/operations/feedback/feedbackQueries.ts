import { useMutation } from '@tanstack/react-query';
import { failedChangeText } from '#admin/frame/data/adminMutation.ts';
import { ADMIN_POLL_INTERVAL_MS, adminQuery, endpoint } from '#admin/frame/data/adminQuery.ts';
import { readFeedbackTotals, readUserFeedback } from '#core/api/admin/feedback.ts';
import type { AdminPagedList } from '#core/api/admin/lists.ts';
import type { UserFeedback } from '#core/api/feedback.ts';
import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { numberOrZero, inField, listOf, recordOrNull, shape } from '#core/lib/shape.ts';
import { fetchLatest } from '#core/query/fetchLatest.ts';
import { mutationOptions } from '#core/query/mutations.ts';

const FEEDBACK_PAGE_SIZE = 10;
const FEEDBACK_STALE_TIME_MS = 15_000;

const overviewKey = ['admin', 'feedback', 'overview'] as const;
const listKey = ['admin', 'feedback', 'list'] as const;
const detailKey = (id: string | null) => ['admin', 'feedback', 'detail', id] as const;

const readDetail = inField('feedback', recordOrNull(readUserFeedback));
const readList = shape({ data: listOf(readUserFeedback), pagination: shape({ total: numberOrZero }) });

export const useAdminFeedbackOverview = adminQuery(() => ({
  key: overviewKey,
  path: '/api/v1/admin/feedback/overview',
  read: inField('totals', readFeedbackTotals),
  refetchInterval: ADMIN_POLL_INTERVAL_MS,
}));

export interface FeedbackFilters {
  q: string;
  feedbackType: string;
  status: string;
}

const buildFeedbackListQuery = ({ q, feedbackType, status }: FeedbackFilters, page: number) => ({
  q: q.trim(),
  feedbackType,
  status,
  limit: FEEDBACK_PAGE_SIZE,
  offset: (page - 1) * FEEDBACK_PAGE_SIZE,
});

export const useAdminFeedbackList = adminQuery((filters: FeedbackFilters, page: number) => {
  const params = buildFeedbackListQuery(filters, page);
  return {
    key: [...listKey, params],
    path: '/api/v1/admin/feedback',
    params,
    searched: filters.q,
    read(answer): AdminPagedList<UserFeedback> {
      const { data, pagination } = readList(answer);
      const totalPages = Math.max(1, Math.ceil(pagination.total / FEEDBACK_PAGE_SIZE));
      return { data, pagination: { ...pagination, page, totalPages } };
    },
    keepsPrevious: true,
    staleTime: FEEDBACK_STALE_TIME_MS,
  };
});

export const useAdminFeedbackDetail = adminQuery((id: string | null) => ({
  key: detailKey(id),
  path: endpoint`/api/v1/admin/feedback/${id}`,
  read: readDetail,
  staleTime: FEEDBACK_STALE_TIME_MS,
}));

const updateStatus = mutationOptions({
  async mutationFn({ id, status }: Pick<UserFeedback, 'id' | 'status'>) {
    const stored = await fetchLatest(useAdminFeedbackDetail.options(id));
    if (!stored) throw new Error('这条反馈已被删除');
    const { adminNote } = stored;
    return api.patch(apiPath`/api/v1/admin/feedback/${id}/status`, { status, adminNote }).then(readDetail);
  },
  onSuccess(feedback, { id }, _context, { client }) {
    if (feedback) client.setQueryData(detailKey(id), feedback);
  },
  meta: { invalidates: ({ id }) => [overviewKey, listKey, detailKey(id)], errorText: failedChangeText },
});

export const useUpdateFeedbackStatus = () => useMutation(updateStatus);
