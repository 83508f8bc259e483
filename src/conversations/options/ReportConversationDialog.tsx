import { Flag } from 'lucide-react';
import { useId, useState } from 'react';
import { useRecordDraft } from '#shell/forms/useRecordDraft.ts';
import { SidePanel } from '#shell/overlays/SidePanel.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { TextArea } from '#shell/ui/TextArea.tsx';

const reportCategories = [
  { value: 'harassment', label: '骚扰或辱骂' },
  { value: 'sexual', label: '不适内容' },
  { value: 'dangerous', label: '危险引导' },
  { value: 'impersonation', label: '角色异常' },
  { value: 'other', label: '其他问题' },
] as const;

const MAX_LENGTH = 2000;

interface ConversationReport {
  category: string;
  description: string;
}

const emptyReport: ConversationReport = { category: reportCategories[0].value, description: '' };

interface ReportConversationDialogProps {
  isOpen: boolean;
  onClose: () => void;
  conversationId: string;
  agentName: string;
  isSubmitting: boolean;
  /** When it succeeds, the next report begins anew; what was written stays until then, also when the chat is left. */
  onSubmit: (report: ConversationReport) => Promise<unknown>;
}

export function ReportConversationDialog(props: ReportConversationDialogProps) {
  const { isOpen, onClose, conversationId, agentName, isSubmitting, onSubmit } = props;
  const { values, set, drop } = useRecordDraft(emptyReport, { storageKey: `report ${conversationId}` });
  const { category, description } = values;
  const [error, setError] = useState('');
  const id = useId();

  const close = () => {
    setError('');
    onClose();
  };
  const submit = async () => {
    const text = description.trim();
    setError(text ? '' : '请先描述你遇到的问题');
    if (!text) return;
    await onSubmit({ category, description: text });
    drop(values);
  };

  return (
    <SidePanel isOpen={isOpen} onClose={close} className="flex w-[min(92vw,420px)] flex-col rounded-l-3xl">
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 pt-[calc(var(--page-safe-top)+16px)] pb-6">
        <header>
          <span className="bg-destructive-soft text-destructive mb-4 grid size-12 place-items-center rounded-xl">
            <Flag size={22} />
          </span>
          <p className="text-muted text-xs">举报反馈</p>
          <h2 className="text-xl">{agentName}</h2>
          <p className="text-muted mt-2 text-sm">
            提交后会进入数据库，后续再接运营工单处理。这里先只做真实上报，不做假入口。
          </p>
        </header>
        <section className="mt-6">
          <h3 className="mb-3 text-sm">问题类型</h3>
          <div className="flex flex-wrap gap-2">
            {reportCategories.map(({ value, label }) => (
              <button
                key={value}
                type="button"
                aria-pressed={category === value}
                onClick={() => set('category', value)}
                className="text-2sm aria-pressed:border-accent aria-pressed:bg-accent-soft aria-pressed:text-accent min-h-9 rounded-full border px-3.5 transition-colors"
              >
                {label}
              </button>
            ))}
          </div>
        </section>
        <section className="mt-6">
          <div className="mb-3 flex items-baseline justify-between">
            <h3 id={`${id}-title`} className="text-sm">
              详细描述
            </h3>
            <span className="text-muted text-xs tabular-nums">
              {Array.from(description).length}/{MAX_LENGTH}
            </span>
          </div>
          <TextArea
            rows={6}
            value={description}
            aria-labelledby={`${id}-title`}
            aria-invalid={error ? true : undefined}
            aria-describedby={error ? `${id}-error` : undefined}
            data-testid="chat-report-description"
            placeholder="请描述你遇到的问题，例如哪句话让你感到不适，或角色表现哪里不符合预期。"
            onChange={(event) => set('description', event.target.value.slice(0, MAX_LENGTH))}
          />
          {error && (
            <p
              id={`${id}-error`}
              role="alert"
              data-testid="chat-report-error"
              className="text-destructive mt-1.5 text-xs"
            >
              {error}
            </p>
          )}
        </section>
      </div>
      <footer className="grid shrink-0 grid-cols-2 gap-3 border-t px-6 pt-4 pb-[calc(var(--page-safe-bottom)+8px)]">
        <Button variant="secondary" onClick={close}>
          取消
        </Button>
        <Button
          data-testid="chat-report-submit"
          disabled={isSubmitting}
          // A report that could not be sent stays as it is.
          onClick={() => void submit().catch(() => {})}
        >
          {isSubmitting ? '提交中...' : '提交举报'}
        </Button>
      </footer>
    </SidePanel>
  );
}
