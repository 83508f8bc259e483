import { Sparkles } from 'lucide-react';
import { useMemo } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { AdminClassificationItem } from '#core/api/admin/classifications.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { ClassificationStatusBadge } from './ClassificationStatusBadge.tsx';

/** `runningId` is the template whose request is under way. */
export const useClassificationColumns = (
  onClassify: (item: AdminClassificationItem) => void,
  runningId: string | undefined,
) =>
  useMemo(
    (): AdminColumn<AdminClassificationItem>[] => [
      { id: 'name', header: '角色名', size: 140, className: 'font-medium', cell: ({ name }) => name },
      {
        id: 'contentDirections',
        header: '内容方向',
        size: 200,
        cell: (item) => (
          <BadgeList labels={item.contentDirections} variant="accent" empty="-" className="flex-nowrap" />
        ),
      },
      {
        id: 'personalityTypes',
        header: '人格气质',
        size: 160,
        cell: (item) => <BadgeList labels={item.personalityTypes} empty="-" className="flex-nowrap" />,
      },
      {
        id: 'roleTags',
        header: '角色标签',
        size: 160,
        cell: (item) => <BadgeList labels={item.roleTags} empty="-" className="flex-nowrap" />,
      },
      { id: 'status', header: '状态', size: 90, cell: ({ status }) => <ClassificationStatusBadge status={status} /> },
      {
        id: 'actions',
        header: '操作',
        size: 120,
        cell: (item) => (
          <AdminButton
            variant="secondary"
            size="xs"
            data-testid={`admin-classification-classify-${item.id}`}
            disabled={runningId !== undefined}
            onClick={() => onClassify(item)}
          >
            {runningId === item.id ? <Spinner /> : <Sparkles />}
            {item.status === 'classified' ? '重新生成' : '生成分类'}
          </AdminButton>
        ),
      },
    ],
    [onClassify, runningId],
  );
