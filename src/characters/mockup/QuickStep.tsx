import { AudioLines, ChevronDown, Settings2, WandSparkles } from 'lucide-react';
import { Button } from '#shell/ui/Button.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { TextField } from '#shell/ui/TextField.tsx';
import { CreateIaMockSection, MockField, type StepProps } from './mockBlocks.tsx';
import { IA_MOCK_VOICE_OPTIONS } from './presets.ts';

export function QuickStep({ flow }: StepProps) {
  const { name, appliedTemplateName, isExtraOpen, voiceId } = flow.values;
  const voice = IA_MOCK_VOICE_OPTIONS.find(({ id }) => id === voiceId) ?? IA_MOCK_VOICE_OPTIONS[0];
  return (
    <>
      <CreateIaMockSection
        title="角色核心设定"
        hint={appliedTemplateName && `你现在是在 ${appliedTemplateName} 模板基础上继续改。`}
      >
        <TextField
          label="角色名称"
          placeholder="例如：沈雾、阿澈、林灰"
          value={name}
          onChange={({ target }) => flow.update({ name: target.value })}
        />
        <MockField
          flow={flow}
          name="setting"
          label="角色设定"
          placeholder="写 Ta 是谁、有什么身份和性格、经历过什么、聊起来是什么气质。"
        />
        <MockField
          flow={flow}
          name="relationship"
          label="你们的关系"
          placeholder="写你和 Ta 是第一次见面，还是已经有很深的关系。"
        />
      </CreateIaMockSection>
      <section className="bg-surface rounded-2xl border">
        <h2 className="text-base">
          <button
            type="button"
            aria-expanded={isExtraOpen}
            onClick={() => flow.update({ isExtraOpen: !isExtraOpen })}
            className="group flex w-full items-center justify-between rounded-2xl p-4"
          >
            补充设定（可选）
            <ChevronDown size={16} className="text-muted transition-transform group-aria-expanded:rotate-180" />
          </button>
        </h2>
        {isExtraOpen && (
          <div className="flex flex-col gap-5 px-4 pb-4">
            <MockField flow={flow} name="appearance" label="外貌特征" placeholder="五官、气质、服装、习惯动作。" />
            <MockField flow={flow} name="speechStyle" label="说话风格" placeholder="克制、黏人、机智、疏离。" />
            <MockField
              flow={flow}
              name="thingsToAvoid"
              label="不要做什么"
              placeholder="越界行为、禁忌话题、不要使用的表达。"
            />
          </div>
        )}
      </section>
      <ListSection>
        <ListRow
          icon={<AudioLines />}
          title="设置声音"
          subtitle={`当前音色：${voice?.name}`}
          onClick={() => flow.push('voice')}
        />
        <ListRow icon={<WandSparkles />} title="生成形象" onClick={() => flow.push('image')} />
        <ListRow icon={<Settings2 />} title="高级设置" onClick={() => flow.push('advanced')} />
      </ListSection>
    </>
  );
}

const CORE_FIELDS = [
  { name: 'name', label: '角色名称' },
  { name: 'setting', label: '角色设定' },
  { name: 'relationship', label: '你们的关系' },
] as const;

export function QuickFooter({ flow }: StepProps) {
  const missing = CORE_FIELDS.filter(({ name }) => !flow.values[name].trim()).map(({ label }) => label);
  return (
    <div className="flex flex-col gap-2">
      <p className="text-muted text-center text-xs">
        {missing.length > 0 ? `还差：${missing.join('、')}` : '基础设定已完成，创建后再继续补声音和高级项。'}
      </p>
      <Button disabled={missing.length > 0} onClick={() => flow.push('success')}>
        创建角色
      </Button>
    </div>
  );
}
