import { History, Lock, Power, Trash } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminIconButton } from '#admin/frame/widgets/AdminIconButton.tsx';
import type { GlobalPromptSlot } from '#core/api/admin/globalPrompts.ts';
import { useSetAdminDynamicPromptSlotEnabled } from './globalPromptQueries.ts';
import { GLOBAL_PROMPT_INJECTION_POINTS } from './slotForms.ts';

interface GlobalPromptSlotCardProps {
  slot: GlobalPromptSlot;
  onOpenHistory: () => void;
  onDelete: () => void;
  /** The slot's editors. */
  children: ReactNode;
}

export function GlobalPromptSlotCard({ slot, onOpenHistory, onDelete, children }: GlobalPromptSlotCardProps) {
  const { slotKey, enabled } = slot;
  const setEnabled = useSetAdminDynamicPromptSlotEnabled();
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col gap-3 rounded-lg border p-4 text-xs">
      <div className="flex flex-wrap items-start justify-end gap-x-4 gap-y-2">
        <div className="min-w-0 grow basis-48 space-y-1 wrap-anywhere">
          <div className="flex flex-wrap items-center gap-1.5">
            <h2 id={titleId} className="mr-1 text-sm">
              {slot.title}
            </h2>
            <SlotBadges slot={slot} />
          </div>
          <p className="text-muted">{slot.description}</p>
          {slot.systemVariables.length > 0 && (
            <p className="text-2xs text-muted flex flex-wrap items-center gap-1">
              <Lock className="size-3" />
              系统变量（只读）：
              {slot.systemVariables.map((name) => (
                <code key={name} className="bg-raised rounded-sm px-1">
                  {name}
                </code>
              ))}
            </p>
          )}
        </div>
        <div className="flex gap-1">
          {slot.isDynamic && (
            <>
              <AdminButton
                variant="ghost"
                size="xs"
                onClick={() => setEnabled.mutate({ slotKey, enabled: !enabled })}
                className={enabled ? 'text-success' : undefined}
              >
                <Power />
                {enabled ? '启用中' : '已停用'}
              </AdminButton>
              <AdminIconButton label="删除槽位" icon={Trash} isDestructive onClick={onDelete} />
            </>
          )}
          <AdminButton variant="ghost" size="xs" onClick={onOpenHistory}>
            <History />
            历史
          </AdminButton>
        </div>
      </div>
      {children}
    </section>
  );
}

const SlotBadges = ({ slot }: { slot: GlobalPromptSlot }) => (
  <>
    {slot.injectionPoints.map((point) => (
      <GLOBAL_PROMPT_INJECTION_POINTS.Badge key={point} value={point} />
    ))}
    {slot.customized ? (
      <AdminBadge variant="warning">已自定义 v{slot.version}</AdminBadge>
    ) : (
      <AdminBadge>默认</AdminBadge>
    )}
    {slot.isDynamic && (
      <>
        <AdminBadge>排序 {slot.sortOrder}</AdminBadge>
        {!slot.enabled && <AdminBadge>已停用</AdminBadge>}
        {slot.enabled && !slot.content.trim() && <AdminBadge variant="warning">空内容</AdminBadge>}
      </>
    )}
  </>
);
