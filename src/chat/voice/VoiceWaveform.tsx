import { mergeClassNames } from '#core/lib/classNames.ts';

interface VoiceWaveformProps {
  /** Heights, 0 to 1. */
  bars: readonly number[];
  /** 0 to 1. */
  progress: number;
  playing: boolean;
  /** On one's own bubble. */
  isRight: boolean;
}

/** The bars of a voice message; what has been heard is coloured. */
export const VoiceWaveform = ({ bars, progress, playing, isRight }: VoiceWaveformProps) => (
  <span
    aria-hidden="true"
    data-testid="voice-waveform"
    className={mergeClassNames('flex h-6 items-center gap-0.5', isRight ? 'text-on-bubble-own' : 'text-accent')}
  >
    {bars.map((height, i) => (
      <span
        key={i}
        data-testid="voice-waveform-bar"
        style={{ height: Math.max(4, height * 22) }}
        className={mergeClassNames(
          'w-[3px] rounded-full transition-colors',
          playing && i / bars.length < progress ? 'bg-current' : isRight ? 'bg-on-bubble-own/40' : 'bg-foreground/25',
        )}
      />
    ))}
  </span>
);
