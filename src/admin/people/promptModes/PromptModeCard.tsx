import { Eye, LockKeyhole, LockOpen, Trash } from 'lucide-react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import { BadgeList } from '#admin/frame/widgets/BadgeList.tsx';
import { labelTable } from '#admin/frame/widgets/labelTable.tsx';
import type { AdminPromptMode } from '#core/api/admin/promptModes.ts';
import { ADMIN_PROMPT_MODE_CATEGORY_LABELS } from './promptModeQueries.ts';

const PROMPT_MODE_SOURCE_LABELS = labelTable({ system: '系统内置', user: '用户创建', community: '社区共享' });

interface PromptModeCardProps {
  mode: AdminPromptMode;
  onToggle: () => void;
  onDetail: () => void;
  onDelete: () => void;
}

export const PromptModeCard = ({ mode, onToggle, onDetail, onDelete }: PromptModeCardProps) => (
  <li data-testid={`prompt-mode-${mode.id}`} className="flex items-start gap-2 px-4 py-3 text-xs wrap-anywhere">
    <div className="min-w-0 flex-1 space-y-1.5">
      <div className="flex min-h-7 flex-wrap items-center gap-1.5">
        <h2 className="text-2sm mr-1 max-sm:w-full max-sm:pt-1">{mode.name}</h2>
        <AdminBadge variant="accent">{ADMIN_PROMPT_MODE_CATEGORY_LABELS.label(mode.category)}</AdminBadge>
        <AdminBadge variant="success">{PROMPT_MODE_SOURCE_LABELS.label(mode.source)}</AdminBadge>
        {mode.isPublic && <AdminBadge variant="warning">公开</AdminBadge>}
        <span className="text-muted tabular-nums">{mode.estimatedTokens} tokens</span>
      </div>
      {mode.description && <p className="text-muted">{mode.description}</p>}
      <BadgeList labels={mode.tags} />
    </div>
    <div className="flex">
      <AdminIconButton
        label={mode.isPublic ? '设为私有' : '设为公开'}
        icon={mode.isPublic ? LockOpen : LockKeyhole}
        onClick={onToggle}
      />
      <AdminIconButton label="查看详情" icon={Eye} onClick={onDetail} />
      <AdminIconButton label="删除" icon={Trash} isDestructive onClick={onDelete} />
    </div>
  </li>
);
