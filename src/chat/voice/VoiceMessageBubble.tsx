import { MicOff, Pause, Play } from 'lucide-react';
import { useMemo } from 'react';
import { textBackground } from '#chat/bubble/textBackground.ts';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { useTtsPlayback } from './useTtsPlayback.ts';
import { useVoiceFile } from './useVoiceFile.ts';
import { VoiceWaveform } from './VoiceWaveform.tsx';
import { estimateVoiceDurationSec, formatVoiceDuration, voiceBubbleGeometry, voiceWaveformBars } from './waveform.ts';

interface VoiceMessageBubbleProps {
  messageId: string;
  fileId?: string | null;
  transcript?: string;
  transcriptStatus?: string | null;
  align: 'left' | 'right';
  /** The sender, in whose voice a message without a file is spoken. */
  characterId?: string;
}

interface VoiceProps {
  messageId: string;
  transcript: string;
  isRight: boolean;
}

const pending: Readonly<Record<string, string>> = { processing: '转写中...', failed: '转写失败' };

/** A voice message and, below it, its words. */
export function VoiceMessageBubble({
  messageId,
  fileId,
  transcript: given = '',
  transcriptStatus,
  align,
  characterId,
}: VoiceMessageBubbleProps) {
  const transcript = given.trim();
  const caption = transcript || pending[transcriptStatus ?? ''];
  const isRight = align === 'right';
  const voice = { messageId, transcript, isRight };
  return (
    <div className={mergeClassNames('grid gap-1.5', isRight ? 'justify-items-end' : 'justify-items-start')}>
      {fileId ? <StoredVoice {...voice} fileId={fileId} /> : <SpokenVoice {...voice} characterId={characterId} />}
      {caption && (
        <p className={`text-2sm text-muted px-1 wrap-anywhere whitespace-pre-wrap ${textBackground}`}>{caption}</p>
      )}
    </div>
  );
}

function StoredVoice({ fileId, ...voice }: VoiceProps & { fileId: string }) {
  const file = useVoiceFile(fileId);
  if (file.isUnavailable) {
    return (
      <p
        data-testid="voice-bubble-unavailable"
        className={mergeClassNames(
          'text-2sm flex h-11 max-w-56 min-w-20 items-center gap-2 px-3.5',
          voice.isRight ? 'bubble-own' : 'bubble-other',
        )}
      >
        <MicOff size={16} aria-hidden="true" className="shrink-0 opacity-70" />
        语音不可用
      </p>
    );
  }
  return (
    <VoiceToggle
      {...voice}
      status={file.phase}
      progress={file.progress}
      seconds={file.duration ?? estimateVoiceDurationSec(voice.transcript)}
      disabled={!file.isReady}
      onPlay={file.play}
      onPause={file.pause}
    />
  );
}

/** Without a file the service speaks the words. */
function SpokenVoice({ characterId, ...voice }: VoiceProps & { characterId: string | undefined }) {
  const { messageId, transcript } = voice;
  const { status, progress, play, pause } = useTtsPlayback({ messageId, text: transcript, characterId });
  return (
    <VoiceToggle
      {...voice}
      status={status}
      progress={progress}
      seconds={estimateVoiceDurationSec(transcript)}
      disabled={status === 'loading'}
      onPlay={play}
      onPause={pause}
    />
  );
}

interface VoiceToggleProps extends VoiceProps {
  status: 'idle' | 'loading' | 'playing' | 'paused' | 'error';
  progress: number;
  seconds: number;
  disabled: boolean;
  onPlay: () => Promise<void>;
  onPause: () => void;
}

function VoiceToggle({ messageId, transcript, isRight, status, progress, seconds, ...props }: VoiceToggleProps) {
  const { chat } = useI18n();
  const { barCount, bubbleWidth } = voiceBubbleGeometry(seconds);
  const bars = useMemo(() => voiceWaveformBars(messageId, barCount, transcript), [messageId, barCount, transcript]);
  const isPlaying = status === 'playing';
  const Icon = status === 'loading' ? Spinner : isPlaying ? Pause : Play;

  const toggle = () => {
    if (isPlaying) return props.onPause();
    trackEvent('voice_message_played', { messageId });
    void props.onPlay();
  };
  return (
    <div className={mergeClassNames('flex items-center gap-2', isRight && 'flex-row-reverse')}>
      <button
        type="button"
        data-testid="voice-bubble-toggle"
        aria-label={isPlaying ? chat.pause_voice : chat.play_voice}
        disabled={props.disabled}
        onClick={toggle}
        style={{ width: bubbleWidth }}
        className={mergeClassNames(
          'flex h-11 max-w-full items-center gap-2.5 px-3',
          isRight ? 'bubble-own flex-row-reverse' : 'bubble-other',
        )}
      >
        <span
          className={mergeClassNames(
            'grid size-7 shrink-0 place-items-center rounded-full',
            isRight ? 'bg-on-bubble-own/15' : 'bg-accent-soft text-accent',
          )}
        >
          <Icon size={14} className={status === 'loading' ? undefined : 'fill-current'} />
        </span>
        <VoiceWaveform bars={bars} progress={progress} playing={isPlaying} isRight={isRight} />
      </button>
      <span className={`text-muted text-xs tabular-nums ${textBackground}`}>{formatVoiceDuration(seconds)}</span>
    </div>
  );
}
