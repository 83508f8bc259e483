import { Check } from 'lucide-react';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { ListRow, SwitchRow } from '#shell/ui/ListRow.tsx';
import { Actions, Chips, CreateIaMockSection, MockField, type StepProps } from './mockBlocks.tsx';
import { IA_MOCK_LOOK_PRESETS, IA_MOCK_STORY_SEEDS, IA_MOCK_VOICE_OPTIONS, IA_MOCK_WORLD_SEEDS } from './presets.ts';

const rows = '-mx-4 divide-y border-y';

export const ImageStep = ({ flow }: StepProps) => (
  <CreateIaMockSection title="形象描述" hint="先把你脑海里的角色写出来，这一页只负责解决 Ta 看起来像什么人。">
    <MockField
      flow={flow}
      name="appearance"
      label="形象描述"
      isLabelHidden
      placeholder="例如：黑发、冷白皮、总像刚从雨里走出来，衬衣领口有点乱，眼神不太愿意服输。"
    />
    <div className={rows}>
      <SwitchRow
        title="自动润色"
        subtitle="默认帮用户补全细节，想精确控制时也能关掉。"
        subtitleClassName="whitespace-normal"
        checked={flow.values.autoPolish}
        onCheckedChange={(autoPolish) => flow.update({ autoPolish })}
      />
    </div>
    <Actions>
      <Button onClick={flow.back}>生成并回填</Button>
      <Button variant="secondary">上传参考图</Button>
    </Actions>
    <Chips
      title="形象模板"
      chips={IA_MOCK_LOOK_PRESETS}
      onChoose={({ description }) => flow.update({ appearance: description })}
    />
  </CreateIaMockSection>
);

export const VoiceStep = ({ flow }: StepProps) => (
  <CreateIaMockSection title="设置声音" hint="声音是人格的一部分，但不应该阻挡第一次创建。">
    <div className={rows}>
      {IA_MOCK_VOICE_OPTIONS.map(({ id, name, vibe }) => (
        <ListRow
          key={id}
          title={name}
          subtitle={vibe}
          trailing={
            id === flow.values.voiceId && <Check role="img" aria-label="已选择" className="text-accent size-5" />
          }
          onClick={() => flow.update({ voiceId: id })}
        />
      ))}
    </div>
    <Actions>
      <Button onClick={flow.back}>完成</Button>
      <Button variant="secondary">我的素材</Button>
    </Actions>
  </CreateIaMockSection>
);

export const AdvancedStep = ({ flow }: StepProps) => (
  <CreateIaMockSection title="高级设置" hint="明确存在，但不抢第一次创建的主视线。">
    <div className={rows}>
      <SwitchRow
        title="公开可聊"
        subtitle="决定是否进入公开发现池。"
        checked={flow.values.isPublic}
        onCheckedChange={(isPublic) => flow.update({ isPublic })}
      />
      <SwitchRow
        title="双语模式"
        subtitle="高阶用户可在后期继续补全语料。"
        checked={flow.values.isBilingual}
        onCheckedChange={(isBilingual) => flow.update({ isBilingual })}
      />
    </div>
    {flow.values.isPublic && (
      <MockField flow={flow} name="publicIntro" label="对外简介" placeholder="给其他用户看的公开介绍。" />
    )}
    <MockField flow={flow} name="openingLine" label="开场白" placeholder="影响第一次聊天气氛。" />
    <Button onClick={flow.back}>保存并返回</Button>
  </CreateIaMockSection>
);

export function StoryStep({ flow }: StepProps) {
  const takeSeed = ({ seed }: { seed: string }) => flow.update({ story: seed });
  return (
    <CreateIaMockSection title="故事 / 世界起稿" hint="让用户先从场景和剧情容器开始，不必先捏完整角色。">
      <MockField
        flow={flow}
        name="story"
        label="故事"
        isLabelHidden
        placeholder="例如：转学第一天，学校里所有人都在等一个不会出现的人。"
      />
      <Actions>
        <Button onClick={() => flow.push('quick')} className="max-md:w-full">
          带着这个故事去创角
        </Button>
        <Button variant="secondary">添加参与角色</Button>
        <Button variant="secondary">保存</Button>
      </Actions>
      <Chips title="世界模板" chips={IA_MOCK_WORLD_SEEDS} onChoose={takeSeed} />
      <Chips title="故事模板" chips={IA_MOCK_STORY_SEEDS} onChoose={takeSeed} />
    </CreateIaMockSection>
  );
}

export const SuccessStep = ({ flow }: StepProps) => (
  <>
    <EmptyState
      icon={<Check />}
      title="角色已创建"
      hint="这一步的重点是验证 IA 是否顺手：先分流，再轻创建，再把复杂能力拆去子流程。"
      className="py-4"
    />
    <CreateIaMockSection title="本次 mock 里你体验到的结构">
      <ol className="space-y-2 text-sm">
        <li>1. 创建入口先分流，用户不用直接面对整页大表单。</li>
        <li>2. 首屏只保留形象、核心设定、补充设定三个层级。</li>
        <li>3. 形象、声音、高级设置都是子流程，不阻塞第一次创建。</li>
        <li>4. 状态只留在按钮附近一行提示，不再做整块状态卡。</li>
      </ol>
    </CreateIaMockSection>
    <Actions>
      <Button variant="secondary" onClick={() => flow.replace('hub')}>
        返回入口
      </Button>
      <Button onClick={() => flow.replace('quick')}>继续微调</Button>
    </Actions>
  </>
);
