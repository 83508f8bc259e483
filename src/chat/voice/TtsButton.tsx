import { Pause, Play, Volume2 } from 'lucide-react';
import { useStore } from 'zustand';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';
import { pauseSpeech, speak, type Speech, SpeechStore } from './speech.ts';

interface TtsButtonProps extends Speech {
  /** A round button beside a bubble, or a row of a menu. */
  variant?: 'icon' | 'menu-item';
  className?: string;
  /** Called after every click. */
  onAction?: () => void;
  /** Called before a text is spoken that was not spoken yet. */
  onVoiceNotPersonalized?: (() => void) | undefined;
  'data-testid'?: string;
}

const labels = { playing: '暂停', paused: '继续播放' };

/** Reads a message aloud. */
export function TtsButton({
  messageId,
  text,
  characterId,
  variant = 'icon',
  className,
  onAction,
  onVoiceNotPersonalized,
  'data-testid': testId = variant === 'icon' ? 'tts-play-btn' : 'tts-menu-item',
}: TtsButtonProps) {
  const status = useStore(SpeechStore, (state) => (state.messageId === messageId ? state.status : 'idle'));
  const isLoading = status === 'loading';
  const isPlaying = status === 'playing';

  const handleClick = () => {
    trackEvent('tts_play_clicked', { messageId });
    if (isPlaying) pauseSpeech();
    else {
      if (status !== 'paused') onVoiceNotPersonalized?.();
      void speak({ messageId, text, characterId });
    }
    onAction?.();
  };

  if (variant === 'menu-item') {
    const Icon = isLoading ? Spinner : isPlaying ? Pause : Volume2;
    return (
      <button
        type="button"
        data-testid={testId}
        disabled={isLoading}
        onClick={handleClick}
        className={mergeClassNames(
          'text-2sm hover:bg-raised flex w-full items-center gap-2.5 rounded-lg p-1.5 text-left disabled:opacity-50',
          className,
        )}
      >
        <span className="bg-raised text-muted grid size-7 place-items-center rounded-sm">
          <Icon size={16} />
        </span>
        {isLoading ? '生成中...' : isPlaying ? '暂停' : '转语音'}
      </button>
    );
  }

  const Icon = isLoading ? Spinner : isPlaying ? Pause : Play;
  const label = status === 'playing' || status === 'paused' ? labels[status] : '转语音';
  return (
    <button
      type="button"
      data-testid={testId}
      title={label}
      aria-label={label}
      disabled={isLoading}
      onClick={handleClick}
      className={mergeClassNames(
        'grid size-6 place-items-center rounded-full',
        isPlaying ? 'text-accent' : 'text-muted hover:text-foreground',
        className,
      )}
    >
      <Icon size={14} />
    </button>
  );
}
