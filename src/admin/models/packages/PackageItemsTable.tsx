import { AdminDataTable } from '#admin/frame/widgets/AdminDataTable.tsx';
import { AdminInput } from '#admin/frame/widgets/AdminInput.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import { type AdminColumn, useAdminTable } from '#admin/frame/widgets/useAdminTable.ts';
import type { ModelOption } from '#core/api/admin/modelProviders.ts';
import type { ModelScene } from '#core/api/admin/modelRouting.ts';
import type { RecordDraft } from '#shell/forms/useRecordDraft.ts';
import { type ItemDraft, itemFieldOf, itemOf, type ModelPackageForm } from './packageForm.ts';

const MODE_OPTIONS = [
  { value: 'default', label: '默认' },
  { value: 'on', label: '开启' },
  { value: 'off', label: '关闭' },
] as const;

const EFFORT_OPTIONS = [
  { value: '', label: '自动' },
  { value: 'low', label: '低' },
  { value: 'medium', label: '中' },
  { value: 'high', label: '高' },
] as const;

interface PackageItemsTableProps {
  scenes: readonly ModelScene[];
  modelOptions: readonly ModelOption[];
  form: RecordDraft<ModelPackageForm>;
}

export function PackageItemsTable({ scenes, modelOptions, form }: PackageItemsTableProps) {
  const draftOf = (scene: ModelScene) => itemOf(form.values, scene);
  const change = (scene: ModelScene, changes: Partial<ItemDraft>) =>
    form.set(itemFieldOf(scene), { ...draftOf(scene), ...changes });
  const models = [
    { value: '', label: '不配置' },
    ...modelOptions.map(({ id, provider, name }) => ({ value: id, label: `${provider} / ${name}` })),
  ];

  const columns: AdminColumn<ModelScene>[] = [
    { id: 'scene', header: '调用场景', cell: ({ name, key }) => <TwoLines first={name} second={key} /> },
    {
      id: 'model',
      header: '模型',
      cell: (scene) => (
        <AdminSelect
          aria-label={`${scene.name} 模型`}
          value={draftOf(scene).modelRef}
          options={models}
          onValueChange={(modelRef) => change(scene, { modelRef })}
          className="w-44"
        />
      ),
    },
    {
      id: 'price',
      header: '价格文案',
      cell: (scene) => (
        <AdminInput
          aria-label={`${scene.name} 价格文案`}
          placeholder={form.values.priceLabel || '继承套餐价格'}
          value={draftOf(scene).priceLabel}
          onChange={(event) => change(scene, { priceLabel: event.target.value })}
          className="min-w-24"
        />
      ),
    },
    {
      id: 'mode',
      header: 'Reasoning',
      cell: (scene) => (
        <AdminSelect
          aria-label={`${scene.name} reasoning`}
          value={draftOf(scene).reasoningMode}
          options={MODE_OPTIONS}
          onValueChange={(reasoningMode) => change(scene, { reasoningMode })}
          className="w-18"
        />
      ),
    },
    {
      id: 'effort',
      header: '强度',
      cell: (scene) => (
        <AdminSelect
          aria-label={`${scene.name} reasoning effort`}
          value={draftOf(scene).reasoningEffort ?? ''}
          disabled={draftOf(scene).reasoningMode === 'off'}
          options={EFFORT_OPTIONS}
          onValueChange={(effort) => change(scene, { reasoningEffort: effort || null })}
          className="w-18"
        />
      ),
    },
  ];
  const table = useAdminTable({ data: scenes, columns, getRowId: (scene) => scene.key });
  return <AdminDataTable table={table} />;
}
