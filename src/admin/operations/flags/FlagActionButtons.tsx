import { AdminButton, type AdminButtonProps } from '#admin/frame/widgets/AdminButton.tsx';
import type { FlagAction } from '#core/api/admin/featureFlags.ts';
import { FlagNote } from './flagLabels.tsx';
import type { FlagRow } from './flagRows.ts';
import { canStartRollout } from './flagRules.ts';

type ActionButton = [
  name: string,
  label: string,
  variant: AdminButtonProps['variant'],
  action: FlagAction,
  reason: string,
];

const buttons: Record<FlagRow['rolloutState'] | 'offForAll', ActionButton[]> = {
  launched: [
    ['close', '关闭灰度', 'secondary', 'rollback', '后台关闭已全量功能'],
    ['rollback', '回滚', 'secondary', 'rollback', '后台回滚已全量功能'],
    ['archive', '归档', 'destructive', 'archive', '全量完成后归档'],
  ],
  rolling: [
    ['promote', '全量放开', 'success', 'promote', '灰度稳定后全量开放'],
    ['close', '关闭灰度', 'secondary', 'rollback', '后台关闭灰度'],
    ['rollback', '回滚', 'secondary', 'rollback', '后台回滚灰度'],
  ],
  offForAll: [['promote', '全量放开', 'default', 'promote', '按已保存策略全量开放']],
  off: [['start', '开始灰度', 'default', 'start', '按已保存策略开始灰度']],
};

interface FlagActionButtonsProps {
  row: FlagRow;
  hasUnsavedChanges: boolean;
  isBusy: boolean;
  onAction: (action: FlagAction, reason: string) => void;
}

export function FlagActionButtons({ row, hasUnsavedChanges, isBusy, onAction }: FlagActionButtonsProps) {
  if (row.status === 'archived') return <FlagNote>该功能已归档，不能继续操作。</FlagNote>;
  if (hasUnsavedChanges) return <FlagNote>先保存上方策略，再执行灰度动作。</FlagNote>;

  const isOff = row.rolloutState === 'off';
  const canRollOut = row.codeReadiness !== 'not_implemented' && (!isOff || canStartRollout(row));
  const state = isOff && row.rolloutMode === 'all' ? 'offForAll' : row.rolloutState;
  return (
    <div className="flex flex-wrap gap-2">
      {buttons[state].map(([name, label, variant, action, reason]) => (
        <AdminButton
          key={name}
          variant={variant}
          data-testid={`feature-flag-action-${name}`}
          disabled={isBusy || (action !== 'archive' && !canRollOut)}
          onClick={() => onAction(action, reason)}
        >
          {label}
        </AdminButton>
      ))}
    </div>
  );
}
