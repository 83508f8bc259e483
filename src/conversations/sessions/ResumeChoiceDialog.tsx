import { Dialog } from '#shell/overlays/Dialog.tsx';
import { OverlayHeader } from '#shell/overlays/OverlayHeader.tsx';
import { Button } from '#shell/ui/Button.tsx';

interface ResumeChoiceDialogProps {
  isOpen: boolean;
  /** Until one is opened: each request for a dream makes a copy. */
  isBusy: boolean;
  onClose: () => void;
  daysSinceLastActivity: number;
  /** As if no time had passed. */
  onDream: () => void;
  onContinue: () => void;
}

/** Asks how a story goes on that has rested for some days. */
export const ResumeChoiceDialog = (props: ResumeChoiceDialogProps) => (
  <Dialog isOpen={props.isOpen} onClose={props.onClose} data-testid="resume-choice-dialog">
    <OverlayHeader title="继续方式" description={`距离上次已过去 ${props.daysSinceLastActivity} 天`} />
    <div className="mt-5 grid gap-2">
      <Choice
        testId="resume-choice-dream"
        disabled={props.isBusy}
        title="🌙 入梦"
        description="忽略时间，从上次的节点继续故事"
        onClick={props.onDream}
      />
      <Choice
        testId="resume-choice-continue"
        disabled={props.isBusy}
        title="☀️ 接续"
        description="承认时间过去了，带着新的记忆回到场景"
        onClick={props.onContinue}
      />
      <Button variant="ghost" data-testid="resume-choice-cancel" onClick={props.onClose}>
        取消
      </Button>
    </div>
  </Dialog>
);

interface ChoiceProps {
  testId: string;
  title: string;
  description: string;
  disabled: boolean;
  onClick: () => void;
}

const Choice = ({ testId, title, description, ...button }: ChoiceProps) => (
  <button
    type="button"
    data-testid={testId}
    {...button}
    className="hover:bg-raised rounded-xl border px-4 py-3 text-left transition-colors disabled:opacity-50"
  >
    <span className="block text-sm font-medium">{title}</span>
    <span className="text-muted block text-xs">{description}</span>
  </button>
);
