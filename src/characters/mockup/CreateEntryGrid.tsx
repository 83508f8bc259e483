import { AudioLines, BookOpen, LayoutGrid, Lock, Plus, WandSparkles, type LucideIcon } from 'lucide-react';

interface CreateEntryGridProps {
  onStartDirectCreate: () => void;
  onStartFromTemplate: () => void;
  onStartLocalCreate: () => void;
  onOpenImage: () => void;
  onOpenVoice: () => void;
  onOpenStory: () => void;
}

const card = 'flex flex-col rounded-2xl transition active:scale-98';
const plainCard = `${card} bg-surface hover:bg-raised border`;

/** The ways into making a character. */
export const CreateEntryGrid = (actions: CreateEntryGridProps) => (
  <div data-testid="create-character-entry-grid" className="flex flex-col gap-3">
    <div className="grid min-h-36 grid-cols-[7fr_3fr] gap-3">
      <button
        type="button"
        data-testid="create-character-entry-card-direct"
        onClick={actions.onStartDirectCreate}
        className={`${card} bg-accent text-on-accent hover:bg-accent-strong p-4 text-left`}
      >
        <Plus size={24} />
        <span className="mt-auto text-lg font-semibold">创建那个 Ta</span>
        <span className="text-2sm">自定义性格与故事</span>
      </button>
      <button
        type="button"
        data-testid="create-character-entry-card-template"
        onClick={actions.onStartFromTemplate}
        className={`${plainCard} justify-between p-4 text-left text-sm font-medium`}
      >
        <LayoutGrid size={20} className="text-muted" />
        看看模板
      </button>
    </div>
    <div className="grid grid-cols-4 gap-3">
      <CreateEntryIconButton
        testId="create-character-entry-card-local"
        icon={Lock}
        label="隐私角色"
        onClick={actions.onStartLocalCreate}
      />
      <CreateEntryIconButton
        testId="create-character-entry-card-image"
        icon={WandSparkles}
        label="生成形象"
        onClick={actions.onOpenImage}
      />
      <CreateEntryIconButton
        testId="create-character-entry-card-voice"
        icon={AudioLines}
        label="创建声音"
        onClick={actions.onOpenVoice}
      />
      <CreateEntryIconButton
        testId="create-character-entry-card-story"
        icon={BookOpen}
        label="故事/世界"
        onClick={actions.onOpenStory}
      />
    </div>
  </div>
);

interface CreateEntryIconButtonProps {
  testId: string;
  icon: LucideIcon;
  label: string;
  onClick: () => void;
}

const CreateEntryIconButton = ({ testId, icon: Icon, label, onClick }: CreateEntryIconButtonProps) => (
  <button
    type="button"
    data-testid={testId}
    onClick={onClick}
    className={`${plainCard} items-center gap-2 px-1 py-4 text-xs`}
  >
    <Icon size={20} className="text-muted" />
    {label}
  </button>
);
