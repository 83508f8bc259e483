import { Field, PublicIntroField, Switches, WorkspaceSection } from '../controls.tsx';
import { WORKSPACE_FIELD_HINTS } from '../hints.ts';
import { useWorkspaceValue } from '../workspaceContext.ts';

export function AdvancedMode() {
  const isPublic = useWorkspaceValue((state) => state.isPublic);
  return (
    <WorkspaceSection title="高级设置">
      <Switches
        publicHint="决定是否进入公开发现池。"
        bilingualHint="高阶用户可在后期继续补全语料。"
        className="-mx-4 border-y"
      />
      {isPublic && <PublicIntroField />}
      <Field name="openingLine" label="开场白" rows={3} placeholder={WORKSPACE_FIELD_HINTS.firstMessage} />
    </WorkspaceSection>
  );
}
