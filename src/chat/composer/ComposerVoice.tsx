import { CircleAlert, Keyboard, Mic } from 'lucide-react';
import type { DOMAttributes } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { Spinner } from '#shell/ui/Spinner.tsx';

type PressHandlers = DOMAttributes<HTMLElement>;

/** How the composer stands while somebody talks instead of typing, and whom it tells about presses. */
export interface ComposerVoice {
  mode: 'text' | 'voice';
  /** Written on the button that is held while talking. */
  mainLabel: string;
  /** What happens to the words; empty for nothing. */
  hintLabel: string;
  /** To let go now throws the recording away. */
  isCancelActive: boolean;
  isBusy: boolean;
  isError: boolean;
  /** A finger is down. */
  isGestureActive: boolean;
  /** From the press until the recording is sent. */
  isDockActive: boolean;
  /** The button that switches between typing and talking; its click included. */
  modeToggle: PressHandlers;
  /** The button that is held in voice mode. */
  holdButton: PressHandlers;
  /** The empty text box of a phone, which can be held, too. */
  textHold: PressHandlers;
}

interface VoicePartProps {
  voice: ComposerVoice;
  testIdPrefix: string;
  className?: string;
}

const preventMenu = (event: { preventDefault: () => void }) => event.preventDefault();

export function VoiceHoldButton({ voice, testIdPrefix, className }: VoicePartProps) {
  const { mainLabel, isCancelActive, isError, isGestureActive, isBusy } = voice;
  const Icon = isError ? CircleAlert : Mic;
  return (
    <button
      type="button"
      data-testid={`${testIdPrefix}-voice-hold-button`}
      {...voice.holdButton}
      onContextMenu={preventMenu}
      className={mergeClassNames(
        'flex touch-none items-center justify-center gap-2 text-sm font-medium select-none',
        isGestureActive && 'text-accent',
        (isCancelActive || isError) && 'text-destructive',
        // The dock itself is coloured then.
        voice.isDockActive && 'text-inherit',
        className,
      )}
    >
      {isBusy ? <Spinner /> : <Icon aria-hidden="true" className="size-4" />}
      {!isBusy && mainLabel}
    </button>
  );
}

export const VoiceModeToggle = ({ voice, label, ...props }: Omit<VoicePartProps, 'testIdPrefix'> & ToggleProps) => (
  <button type="button" aria-label={label} {...props} {...voice.modeToggle} onContextMenu={preventMenu}>
    {voice.mode === 'voice' ? <Keyboard className="size-5" /> : <Mic className="size-5" />}
  </button>
);

interface ToggleProps {
  label: string;
  'data-testid': string;
}

export const VoiceHint = ({ voice, testIdPrefix, className }: VoicePartProps) =>
  voice.mode === 'voice' && voice.hintLabel ? (
    <p
      role="status"
      data-testid={`${testIdPrefix}-voice-hint`}
      className={mergeClassNames('text-2xs text-muted rounded-full px-2 py-0.5', className)}
    >
      {voice.hintLabel}
    </p>
  ) : null;
