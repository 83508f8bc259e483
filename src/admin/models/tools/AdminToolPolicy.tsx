import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminForm } from '#admin/frame/widgets/AdminDialog.tsx';
import { AdminFacts } from '#admin/frame/widgets/AdminFacts.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminNumberInput } from '#admin/frame/widgets/AdminValueInputs.tsx';
import { areNumbersValid } from '#admin/frame/widgets/areNumbersValid.ts';
import type { ToolInjectionPolicy } from '#core/api/admin/tools.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { ToolBreadcrumb } from './ToolBreadcrumb.tsx';
import { useAdminToolPolicy, useUpdateAdminToolPolicy } from './toolQueries.ts';

const thresholds = [
  ['directInjectionMax', '直接注入上限'],
  ['hybridInjectionMax', '混合模式上限'],
  ['hybridDirectToolLimit', '混合模式直注入数量'],
  ['layeredDirectToolLimit', '分层模式直注入数量'],
] as const;

const modeNotes = [
  ['direct', '工具总数小于等于“直接注入上限”时，全部工具直接交给模型。'],
  ['hybrid', '工具数超过 direct 且不超过“混合模式上限”时，只给高优先级工具，剩余工具通过目录查询。'],
  ['layered', '工具数继续增长时，只保留更小直注入面，模型需要先查目录，再间接执行长尾工具。'],
] as const;

export function AdminToolPolicy() {
  const policy = useAdminToolPolicy();
  return (
    <AdminPage testId="admin-tools-policy" title="注入策略" description="控制 direct / hybrid / layered 的切换阈值。">
      <ToolBreadcrumb label="注入策略" />
      <AdminQueryState query={policy} errorText="策略配置加载失败">
        {(saved) => (
          <div className="grid items-start gap-4 lg:grid-cols-2">
            <ThresholdForm saved={saved} />
            <AdminPanel title="模式说明">
              <AdminFacts className="grid-cols-1" facts={modeNotes} />
              <p className="text-muted text-xs">最近更新：{formatAdminDateTime(saved.updatedAt, '默认配置')}</p>
            </AdminPanel>
          </div>
        )}
      </AdminQueryState>
    </AdminPage>
  );
}

function ThresholdForm({ saved }: { saved: ToolInjectionPolicy }) {
  const draft = useRecordDraft(saved, { storageKey: 'tool policy' });
  const { values, set } = draft;
  const update = useUpdateAdminToolPolicy();
  return (
    <AdminForm
      onSubmit={() => draft.markSavedAfter(update.mutateAsync(draft.mergeInto))}
      onCancel={draft.isDirty ? draft.reset : undefined}
      cancelLabel="撤销"
      submitLabel="保存策略"
      pendingLabel="保存中..."
      submitTestId="admin-tools-policy-save"
      canSubmit={areNumbersValid(values)}
      isPending={update.isPending}
      staysOpen
      className="rounded-lg border p-4"
    >
      {thresholds.map(([name, label]) => (
        <AdminField key={name} label={label}>
          <AdminNumberInput
            isInteger
            min={0}
            emptyValue={0}
            value={values[name]}
            onValueChange={(value) => set(name, value)}
          />
        </AdminField>
      ))}
    </AdminForm>
  );
}
