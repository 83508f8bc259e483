import { X } from 'lucide-react';
import { useState } from 'react';
import { AdminBadge, type AdminBadgeVariant } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminDataTablePagination } from '#admin/frame/widgets/AdminDataTablePagination.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { RecommendationPreview, RecommendationPreviewItem } from '#core/api/admin/classifications.ts';
import { ResponsiveDialog } from '#shell/overlays/ResponsiveDialog.tsx';
import { useAdminRecommendationPreview } from './classificationQueries.ts';

const PAGE_SIZE = 10;
const RECOMMENDATION_PREVIEW_TABS = labelTable({
  onboarding: 'Onboarding',
  plaza: 'Plaza',
  publicTemplates: '公开模板',
}).options;

function scoreBadgeVariant(score: number): AdminBadgeVariant {
  if (score >= 3) return 'success';
  return score >= 1 ? 'warning' : 'default';
}

const ScoreBadge = ({ score }: { score: number }) => (
  <AdminBadge variant={scoreBadgeVariant(score)} className="tabular-nums">
    {score.toFixed(2)}
  </AdminBadge>
);

type Item = RecommendationPreviewItem;

const scoreColumn = (id: string, header: string, scoreOf: (item: Item) => number): AdminColumn<Item> => ({
  id,
  header,
  size: 70,
  cell: (item) => <ScoreBadge score={scoreOf(item)} />,
});

const columns: AdminColumn<Item>[] = [
  { id: 'name', header: '角色', size: 140, className: 'font-medium', cell: ({ name }) => name },
  scoreColumn('score', '总分', ({ score }) => score),
  scoreColumn('contentScore', '内容', ({ scoreBreakdown }) => scoreBreakdown.contentScore),
  scoreColumn('personalityScore', '气质', ({ scoreBreakdown }) => scoreBreakdown.personalityScore),
  scoreColumn('freshnessScore', '新鲜', ({ scoreBreakdown }) => scoreBreakdown.freshnessScore),
  scoreColumn(
    'popularityScore',
    '热度',
    ({ scoreBreakdown }) => scoreBreakdown.popularityBonus + scoreBreakdown.coldStartBonus,
  ),
  {
    id: 'matchedContentDirections',
    header: '匹配方向',
    size: 180,
    cell: (item) => <BadgeList labels={item.matchedContentDirections} variant="accent" empty="-" />,
  },
  {
    id: 'matchedPersonalities',
    header: '匹配气质',
    size: 180,
    cell: (item) => <BadgeList labels={item.matchedPersonalities} variant="warning" empty="-" />,
  },
];

interface RecommendationPreviewDialogProps {
  userId: string;
  userName: string;
  onClose: () => void;
}

export function RecommendationPreviewDialog({ userId, userName, onClose }: RecommendationPreviewDialogProps) {
  const [tab, setTab] = useState<Exclude<keyof RecommendationPreview, 'error'>>('onboarding');
  const preview = useAdminRecommendationPreview(userId);
  const table = useAdminTable({ data: preview.data?.[tab], columns, pageSize: PAGE_SIZE, filters: tab });
  const tabs = RECOMMENDATION_PREVIEW_TABS.map(({ value, label }) => ({
    value,
    label: `${label} (${preview.data?.[value].length ?? 0})`,
  }));
  return (
    <ResponsiveDialog isOpen onClose={onClose} desktopClassName="max-w-4xl">
      <div className="flex min-w-0 flex-col gap-4 p-5 text-xs">
        <header className="flex items-center gap-3">
          <h2 className="min-w-0 flex-1 truncate text-base">推荐预览 — {userName}</h2>
          <AdminIconButton label="关闭" icon={X} onClick={onClose} />
        </header>
        <AdminChoiceButtons label="推荐位置" choices={tabs} value={tab} onChange={setTab} className="self-start" />
        <AdminQueryState query={preview}>
          {({ error }) =>
            error ? <AdminErrorState message={error} /> : <AdminDataTable table={table} emptyText="无匹配结果" />
          }
        </AdminQueryState>
        {table.pager.pageCount > 1 && <AdminDataTablePagination table={table} />}
      </div>
    </ResponsiveDialog>
  );
}
