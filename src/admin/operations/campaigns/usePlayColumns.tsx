import { ExternalLink, Sparkles } from 'lucide-react';
import { useMemo } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { CopyButton } from '#admin/frame/widgets/CopyButton.tsx';
import type { AdminColumn } from '#admin/frame/widgets/useAdminTable.ts';
import type { MarketingPlay } from '#core/api/admin/marketingPlays.ts';
import { safeHref } from '#core/lib/safeHref.ts';
import { usePublishAdminMarketingPlay, useUpdateAdminMarketingPlay } from './playQueries.ts';
import { marketingPlayPublicLink, playStatuses } from './plays.ts';

export function usePlayColumns(onChoose: (id: string) => void) {
  const { mutate: publish, isPending: isPublishing } = usePublishAdminMarketingPlay();
  const { mutate: update, isPending: isPausing } = useUpdateAdminMarketingPlay();
  return useMemo(
    (): AdminColumn<MarketingPlay>[] => [
      {
        id: 'title',
        header: '活动',
        size: 340,
        cell: ({ id, title, slug }) => (
          <button
            type="button"
            data-testid={`marketing-play-${slug}`}
            onClick={() => onChoose(id)}
            className="flex w-full items-center gap-2.5 rounded-sm text-left"
          >
            <Sparkles className="text-muted size-4 shrink-0" />
            <div className="min-w-0">
              <TwoLines first={title} second={`/${slug}`} />
            </div>
          </button>
        ),
      },
      { id: 'status', header: '状态', size: 92, cell: ({ status }) => <playStatuses.Badge value={status} /> },
      {
        id: 'funnel',
        header: '转化',
        size: 180,
        cell: ({ metrics }) => `访问 ${metrics.sessions} / 预览 ${metrics.previewReady} / 接入 ${metrics.bindingReady}`,
      },
      { id: 'link', header: '链接', size: 240, cell: (play) => <LinkCell play={play} /> },
      {
        id: 'actions',
        header: '操作',
        size: 150,
        cell: ({ id, status }) =>
          status === 'published' ? (
            <AdminButton
              variant="secondary"
              size="xs"
              disabled={isPausing}
              onClick={() => update({ id, payload: { status: 'paused' } })}
            >
              暂停
            </AdminButton>
          ) : (
            <AdminButton size="xs" disabled={isPublishing} onClick={() => publish(id)}>
              发布
            </AdminButton>
          ),
      },
    ],
    [onChoose, publish, isPublishing, update, isPausing],
  );
}

const LinkCell = ({ play }: { play: MarketingPlay }) => (
  <div className="flex items-center">
    <span className="text-muted mr-1 truncate font-mono">{play.publicUrl}</span>
    <CopyButton label="复制链接" text={marketingPlayPublicLink(play)} />
    <AdminButton asChild variant="ghost" size="xs">
      <a href={safeHref(play.publicUrl)} target="_blank" rel="noreferrer" aria-label="打开链接" title="打开链接">
        <ExternalLink />
      </a>
    </AdminButton>
  </div>
);
