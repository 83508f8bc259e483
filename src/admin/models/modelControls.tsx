import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminSelect, plainOptions } from '#admin/frame/widgets/AdminSelect.tsx';

/** The choices of a modality filter. */
export const modalityOptions = (allLabel: string, modalities: readonly string[]) => [
  { value: 'all', label: allLabel },
  ...plainOptions(modalities),
];

const SCENE_PERIOD_OPTIONS = [
  { value: '7', label: '近 7 天' },
  { value: '30', label: '近 30 天' },
  { value: '90', label: '近 90 天' },
];

export const PeriodSelect = ({ days, onChange }: { days: number; onChange: (days: number) => void }) => (
  <AdminSelect
    aria-label="统计周期"
    options={SCENE_PERIOD_OPTIONS}
    value={String(days)}
    onValueChange={(value) => onChange(Number(value))}
  />
);

export const EnabledBadge = ({ enabled }: { enabled: boolean }) => (
  <AdminBadge variant={enabled ? 'success' : 'default'}>{enabled ? '启用' : '停用'}</AdminBadge>
);
