import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import type { StepProps } from './mockBlocks.tsx';
import { IA_MOCK_RELATIONSHIP_PRESETS, IA_MOCK_STORY_SEEDS, IA_MOCK_WORLD_SEEDS } from './presets.ts';

const tabs = [
  { id: 'character', label: '人物模板' },
  { id: 'story', label: '故事模板' },
  { id: 'world', label: '世界模板' },
];

export function TemplateStep({ flow }: StepProps) {
  const { templateTab } = flow.values;
  const seeds = templateTab === 'story' ? IA_MOCK_STORY_SEEDS : IA_MOCK_WORLD_SEEDS;

  const applyPreset = ({ name, setup, relationship, opening }: (typeof IA_MOCK_RELATIONSHIP_PRESETS)[number]) => {
    flow.update({ appliedTemplateName: name, setting: setup, relationship, openingLine: opening });
    flow.replace('quick');
  };
  const applySeed = (story: string) => {
    flow.update({ appliedTemplateName: '', story });
    flow.replace('story');
  };

  return (
    <>
      <UnderlineTabBar tabs={tabs} activeTab={templateTab} onSelect={(tab) => flow.update({ templateTab: tab })} />
      <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
        {templateTab === 'character'
          ? IA_MOCK_RELATIONSHIP_PRESETS.map((preset) => (
              <Card key={preset.id} title={preset.name} text={preset.hint} onClick={() => applyPreset(preset)} />
            ))
          : seeds.map(({ id, icon, name, seed }) => (
              <Card key={id} title={`${icon} ${name}`} text={seed} onClick={() => applySeed(seed)} />
            ))}
      </div>
    </>
  );
}

const Card = ({ title, text, onClick }: { title: string; text: string; onClick: () => void }) => (
  <ListSection contentClassName="h-full">
    <ListRow
      title={title}
      subtitle={text}
      onClick={onClick}
      className="h-full py-4"
      titleClassName="font-medium"
      subtitleClassName="text-2sm mt-1 whitespace-normal"
    />
  </ListSection>
);
