import type { ReplyOutputMode } from '#core/api/conversations.ts';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import { Skeleton } from '#shell/ui/Skeleton.tsx';

const replyOutputModeOptions = [
  { value: 'auto', label: '自动' },
  { value: 'voice', label: '全语音' },
  { value: 'text', label: '全文字' },
] as const;

const choices = replyOutputModeOptions.map(({ value, label }) => ({
  value,
  label,
  name: `设置回复形态：${label}`,
  testId: `chat-options-reply-output-${value}`,
}));

export function describeReplyOutputMode(mode: ReplyOutputMode, voiceAvailable: boolean): string {
  if (mode === 'text') return '角色回复只发送文字。';
  if (mode === 'voice') return voiceAvailable ? '每条角色回复都会转成语音。' : '未配置默认语音，会回落为文字。';
  return voiceAvailable ? '角色按语境选择文字或语音。' : '未配置默认语音，语音会回落为文字。';
}

interface ReplyOutputModeSelectorProps {
  value: ReplyOutputMode | undefined;
  voiceAvailable: boolean;
  isUpdating: boolean;
  onChange: (mode: ReplyOutputMode) => void;
}

/** Whether a character writes or speaks its replies. */
export const ReplyOutputModeSelector = ({
  value,
  voiceAvailable,
  isUpdating,
  onChange,
}: ReplyOutputModeSelectorProps) => (
  <div data-testid="chat-options-reply-output-mode" className="px-4 py-3">
    <p className="text-md">回复形态</p>
    <p className="text-muted mb-2.5 text-xs">
      {value ? describeReplyOutputMode(value, voiceAvailable) : <Skeleton width="60%" />}
    </p>
    <SegmentedButtons
      label="回复形态"
      choices={choices}
      value={value}
      onChange={onChange}
      disabled={isUpdating}
      className="*:basis-0"
    />
  </div>
);
