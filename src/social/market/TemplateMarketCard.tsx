import { MessageCircle } from 'lucide-react';
import type { DiscoverTemplate } from '#core/api/agents.ts';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { Spinner } from '#shell/ui/Spinner.tsx';

interface TemplateMarketCardProps {
  template: DiscoverTemplate;
  onStart: (templateId: string) => void;
  isStarting: boolean;
  actionLabel?: string;
}

export function TemplateMarketCard({
  template,
  onStart,
  isStarting,
  actionLabel = '开始聊天',
}: TemplateMarketCardProps) {
  const { id, name, avatarUrl, coverUrl, isOfficial, category, tagline, description, claimCount = 0 } = template;
  return (
    <button
      type="button"
      data-testid={`market-template-card-${id}`}
      disabled={isStarting}
      onClick={() => onStart(id)}
      className="hover:bg-raised/60 flex w-full items-center gap-3 px-4 py-3 text-left -outline-offset-2 transition-colors"
    >
      <span aria-hidden="true" className="flex">
        <Avatar src={avatarUrl || coverUrl} name={name} size="xl" loading="lazy" />
      </span>
      <span className="min-w-0 flex-1 space-y-0.5">
        <span className="flex flex-wrap items-center gap-1.5">
          <span className="text-md truncate font-medium">{name}</span>
          {isOfficial && <span className="tag tag-info tag-soft tag-sm shrink-0">官方</span>}
          <span className="text-2xs text-muted flex-1 truncate">{category}</span>
          {claimCount > 0 && <span className="text-2xs text-muted shrink-0 tabular-nums">{claimCount} 人已用</span>}
        </span>
        <span className="flex items-center gap-2">
          <span className="text-2sm text-muted flex-1 truncate">{tagline || description || '点击了解更多'}</span>
          <span
            data-testid={`market-template-start-${id}`}
            aria-label={actionLabel}
            className="bg-accent-soft text-accent flex min-h-7 shrink-0 items-center gap-1 rounded-full px-2.5 text-xs font-medium"
          >
            {isStarting ? <Spinner size={14} /> : <MessageCircle size={14} />}
            {actionLabel}
          </span>
        </span>
      </span>
    </button>
  );
}
