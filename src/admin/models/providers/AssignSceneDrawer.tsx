import { Zap } from 'lucide-react';
import { useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { AdminSelect } from '#admin/frame/widgets/AdminSelect.tsx';
import { AdminSideDrawer } from '#admin/frame/widgets/AdminSideDrawer.tsx';
import { AdminErrorState } from '#admin/frame/widgets/AdminStates.tsx';
import { DrawerForm } from '#admin/frame/widgets/DrawerForm.tsx';
import { useAdminModelScenes } from '../modelQueries.ts';
import { useUpdateAdminModelSceneRouting } from './providerQueries.ts';

/** Makes a model the primary one of a scene. Open while it has a model. */
export const AssignSceneDrawer = ({ modelRef, onClose }: { modelRef: string | null; onClose: () => void }) => (
  <AdminSideDrawer
    isOpen={modelRef !== null}
    isDismissible={false}
    onClose={onClose}
    title="供应给调用场景"
    width="min(420px, 100%)"
  >
    {modelRef && <SceneChoice modelRef={modelRef} onClose={onClose} />}
  </AdminSideDrawer>
);

function SceneChoice({ modelRef, onClose }: { modelRef: string; onClose: () => void }) {
  const scenesQuery = useAdminModelScenes();
  const scenes = scenesQuery.data ?? [];
  const assign = useUpdateAdminModelSceneRouting({ errorToast: false });
  const [chosenKey, choose] = useState<string>();
  const scene = chosenKey ? scenes.find(({ key }) => key === chosenKey) : scenes[0];

  function makePrimary() {
    if (!scene) return;
    const config = { modelRef, routingMode: 'primary', priority: 1, reasoningMode: 'on', enabled: true } as const;
    assign.mutate(
      { executionTargetKey: scene.key, taskType: scene.taskType, configs: [config] },
      { onSuccess: onClose },
    );
  }

  const button = (
    <AdminButton disabled={!scene || assign.isPending} onClick={makePrimary}>
      <Zap />
      设为当前主模型
    </AdminButton>
  );
  return (
    <DrawerForm bar={button} isClosing={assign.isPending}>
      <p className="font-mono">{modelRef}</p>
      <AdminField label="调用功能场景" hint="该场景现有的路由规则会被替换为这一个模型。">
        <AdminSelect
          testId="system-provider-assign-scene"
          value={scene?.key ?? ''}
          options={scenes.map(({ key, name }) => ({ value: key, label: `${name} · ${key}` }))}
          optionsQuery={scenesQuery}
          onValueChange={choose}
        />
      </AdminField>
      {scene && (
        <div className="rounded-lg border p-3">
          <p className="font-medium">{scene.name}</p>
          <p className="text-muted mt-0.5">{scene.description}</p>
        </div>
      )}
      {assign.isError && <AdminErrorState message={reasonOf(assign.error, '保存失败，请重试')} />}
    </DrawerForm>
  );
}
