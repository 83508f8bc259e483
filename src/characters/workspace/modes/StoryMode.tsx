import { Button } from '#shell/ui/Button.tsx';
import { type SeedTemplate, STORY_SEED_TEMPLATES, WORLD_SEED_TEMPLATES } from '../../seeds.ts';
import { BoundText, PresetChip, WorkspaceSection } from '../controls.tsx';
import { WORKSPACE_FIELD_HINTS } from '../hints.ts';
import { useWorkspace } from '../workspaceContext.ts';

export function StoryMode() {
  const { openWorkspaceMode } = useWorkspace();
  return (
    <WorkspaceSection title="故事 / 世界起稿" hint="让用户先从场景和剧情容器开始，不必先捏完整角色。">
      <BoundText
        name="storySeed"
        aria-label="背景知识 / 世界书"
        rows={7}
        placeholder={WORKSPACE_FIELD_HINTS.storySeed}
      />
      <div className="flex flex-wrap gap-2">
        <Button onClick={() => openWorkspaceMode('quick')} className="grow max-md:w-full">
          带着这个故事去创角
        </Button>
        {/* These two have no action yet. */}
        <Button variant="outline" disabled className="max-md:grow">
          添加参与角色
        </Button>
        <Button variant="outline" disabled className="max-md:grow">
          保存
        </Button>
      </div>
      <Seeds title="世界模板" templates={WORLD_SEED_TEMPLATES} />
      <Seeds title="故事模板" templates={STORY_SEED_TEMPLATES} />
    </WorkspaceSection>
  );
}

const Seeds = ({ title, templates }: { title: string; templates: readonly SeedTemplate[] }) => (
  <div>
    <h3 className="text-muted mb-2 text-xs font-medium">{title}</h3>
    <div className="flex flex-wrap gap-2">
      {templates.map(({ id, name, icon, seed }) => (
        <PresetChip key={id} icon={icon} field="storySeed" text={seed}>
          {name}
        </PresetChip>
      ))}
    </div>
  </div>
);
