import { BookOpen, Check, ChevronDown, HeartHandshake, Lock, MessageCircle, Quote } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { flushSync } from 'react-dom';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { Field, Switches, type TextValueName } from '../controls.tsx';
import { WORKSPACE_FIELD_HINTS } from '../hints.ts';
import { useWorkspace, useWorkspaceValue } from '../workspaceContext.ts';

const summaries: { name: TextValueName; title: string; icon: ReactNode }[] = [
  { name: 'storySeed', title: '背景知识 / 世界书', icon: <BookOpen /> },
  { name: 'relationshipPrompt', title: '你们的关系', icon: <HeartHandshake /> },
  { name: 'openingLine', title: '开场白', icon: <MessageCircle /> },
  { name: 'speechStyleGuide', title: '对话风格', icon: <Quote /> },
];

/** The quick mode's optional fields, folded away under a summary. */
export function AdvancedFold() {
  const { update } = useWorkspace();
  const isOpen = useWorkspaceValue((state) => state.isAdvancedOpen);
  const blockId = useId();

  /** The block unfolds below the screen's edge, so a row also leads to its control. */
  const openAt = (selector: string) => {
    flushSync(() => update({ isAdvancedOpen: true }));
    const control = document.getElementById(blockId)?.querySelector<HTMLElement>(selector);
    control?.focus({ preventScroll: true });
    control?.scrollIntoView({ block: 'center' });
  };

  return (
    <section className="mt-8">
      <h2 className="mb-2 px-1 text-base">高级设定</h2>
      <ListSection>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={isOpen ? blockId : undefined}
          data-testid="create-character-workspace-advanced-toggle"
          onClick={() => update({ isAdvancedOpen: !isOpen })}
          className="group hover:bg-raised/60 flex min-h-14 w-full items-center gap-1 px-4 text-left -outline-offset-2"
        >
          <span className="text-md flex-1 font-medium">补充背景、风格、权限</span>
          <span className="text-2sm text-accent font-medium">{isOpen ? '收起' : '添加'}</span>
          <ChevronDown size={16} className="text-accent -mr-1 transition-transform group-aria-expanded:rotate-180" />
        </button>
        {summaries.map(({ name, ...row }) => (
          <ListRow
            key={name}
            {...row}
            meta={<FilledMark name={name} />}
            onClick={() => openAt(`[name=${name}]`)}
            className="min-h-12"
          />
        ))}
        <ListRow
          icon={<Lock />}
          title="权限设置"
          meta={<Visibility />}
          onClick={() => openAt('[role=switch]')}
          className="min-h-12"
        />
      </ListSection>
      {isOpen && <AdvancedFields id={blockId} />}
    </section>
  );
}

function FilledMark({ name }: { name: TextValueName }) {
  const isFilled = useWorkspaceValue((state) => state[name].trim() !== '');
  if (!isFilled) return '添加';
  return (
    <span className="text-success flex items-center gap-1">
      <Check size={14} />
      已填写
    </span>
  );
}

const Visibility = () => (useWorkspaceValue((state) => state.isPublic) ? '公开可聊' : '仅自己可用');

const AdvancedFields = ({ id }: { id: string }) => (
  <div id={id} className="mt-5 grid gap-5">
    <Field
      name="storySeed"
      label="背景知识 / 世界书"
      rows={4}
      placeholder="粘贴世界观、角色经历、剧情规则、地点组织、长期记忆等大段背景。"
    />
    <Field name="relationshipPrompt" label="你们的关系" rows={3} placeholder={WORKSPACE_FIELD_HINTS.relationship} />
    <Field name="openingLine" label="开场白" rows={2} placeholder={WORKSPACE_FIELD_HINTS.firstMessage} />
    <div className="grid gap-5 md:grid-cols-3 md:gap-3">
      <Field name="appearanceDescription" label="外貌特征" rows={4} placeholder={WORKSPACE_FIELD_HINTS.appearance} />
      <Field name="speechStyleGuide" label="说话风格" rows={4} placeholder={WORKSPACE_FIELD_HINTS.speechStyle} />
      <Field name="forbiddenBehaviors" label="不要做什么" rows={4} placeholder={WORKSPACE_FIELD_HINTS.boundary} />
    </div>
    <Switches
      publicHint="进入公开发现池。"
      bilingualHint="为后续多语料准备。"
      className="bg-surface rounded-2xl border"
    />
  </div>
);
