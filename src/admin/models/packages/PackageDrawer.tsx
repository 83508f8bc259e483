import { useIsMutating } from '@tanstack/react-query';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import type { ModelPackage } from '#core/api/admin/modelPackages.ts';
import type { ModelOption } from '#core/api/admin/modelProviders.ts';
import type { ModelScene } from '#core/api/admin/modelRouting.ts';
import { messageOf } from '#core/lib/messageOf.ts';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { PackageFields } from './PackageFields.tsx';
import {
  isValidPackageForm,
  toItemInputs,
  toModelPackageForm,
  toModelPackageItemDrafts,
  toPackageInput,
} from './packageForm.ts';
import { PackageItemsTable } from './PackageItemsTable.tsx';
import {
  useCreateAdminModelPackage,
  useReplaceAdminModelPackageItems,
  useUpdateAdminModelPackage,
} from './packageQueries.ts';

interface PackageDrawerProps {
  isOpen: boolean;
  /** None for a new package. */
  record: ModelPackage | undefined;
  baseline: ModelPackage | undefined;
  scenes: readonly ModelScene[];
  modelOptions: readonly ModelOption[];
  onClose: () => void;
}

/** Serves one opening: give it a new key for the next. */
export function PackageDrawer({ isOpen, record, baseline, scenes, modelOptions, onClose }: PackageDrawerProps) {
  const configurableScenes = scenes.filter((scene) => scene.configurableInUserSettings);
  const form = useRecordDraft(toModelPackageForm(record));
  const items = useRecordDraft(toModelPackageItemDrafts(record, configurableScenes));
  // Once closed, the drawer can't show the failure of a save that is still under way.
  const errorToast = !isOpen;
  const create = useCreateAdminModelPackage({ errorToast });
  const update = useUpdateAdminModelPackage({ errorToast });
  const replaceItems = useReplaceAdminModelPackageItems({ errorToast });
  // Also while the save of an earlier opening is still under way.
  const isSaving = useIsMutating() > 0;
  const failure = create.error ?? update.error ?? replaceItems.error;

  /** A new package whose items failed exists already: the next save updates it. */
  async function savePackageFields(): Promise<string> {
    const payload = toPackageInput(form.values);
    const id = record?.id ?? create.data?.id;
    if (!id) return (await create.mutateAsync(payload)).id;
    await update.mutateAsync({ id, payload });
    return id;
  }

  function saveModelPackage() {
    const inputs = toItemInputs(items.values, configurableScenes);
    savePackageFields()
      .then((id) => replaceItems.mutateAsync({ id, items: inputs }))
      // The mutations hold the failure, and the drawer shows it.
      .then(onClose, () => {});
  }

  return (
    <AdminSideDrawer
      isOpen={isOpen}
      onClose={onClose}
      title={record ? '编辑模型套餐' : '新增模型套餐'}
      width="min(720px, 100%)"
      testId="admin-model-package-drawer"
      footer={
        <>
          {failure && !isSaving && (
            <p role="alert" className="text-destructive min-w-0 flex-1 wrap-anywhere">
              保存失败：{messageOf(failure, '未知错误')}
            </p>
          )}
          <AdminButton variant="secondary" onClick={onClose}>
            取消
          </AdminButton>
          <AdminButton disabled={isSaving || !isValidPackageForm(form.values)} onClick={saveModelPackage}>
            保存套餐
          </AdminButton>
        </>
      }
    >
      <PackageFields form={form} slug={record?.slug} baseline={baseline} />
      <AdminPanel isBare title="场景模型" description="只展示用户可切换的 agent 调用场景。" className="mt-5">
        <PackageItemsTable
          scenes={configurableScenes}
          modelOptions={modelOptions}
          drafts={items}
          packagePriceLabel={form.values.priceLabel}
        />
      </AdminPanel>
    </AdminSideDrawer>
  );
}
