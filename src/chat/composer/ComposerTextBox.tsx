import type { ComponentProps } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useIsDesktop } from '#shell/navigation/layoutMode.tsx';
import { computeMaxTextHeight, MIN_TEXT_HEIGHT, useVisibleHeight } from './composerLayout.ts';

/** A line of text and its padding, at the reader's text size. */
const ONE_LINE = '1.5rem + 6px';

interface ComposerTextBoxProps extends ComponentProps<'textarea'> {
  value: string;
  allowMultiline: boolean;
  /** Room for several lines, whatever the text. */
  isRoomy: boolean;
}

/**
 * Grows with its text up to a limit, then scrolls. An invisible copy of the text gives the height: measuring would make
 * the browser lay out the whole page at every key, and the messages above would lose their place.
 */
export function ComposerTextBox({ value, allowMultiline, isRoomy, ...props }: ComposerTextBoxProps) {
  const isDesktop = useIsDesktop();
  const visibleHeight = useVisibleHeight();
  const maxHeight = allowMultiline ? computeMaxTextHeight(isDesktop, visibleHeight) : MIN_TEXT_HEIGHT;
  // In a low window, such as a phone's that lies on its side, the messages need the room more.
  const minHeight = isRoomy && visibleHeight > 480 ? Math.min(96, maxHeight) : MIN_TEXT_HEIGHT;
  const box = 'col-start-1 row-start-1 min-h-0 min-w-0 py-[3px] text-base/6 md:text-md/6';
  return (
    <div
      style={{ maxHeight, minHeight: `max(${minHeight}px, ${ONE_LINE})` }}
      className="grid min-w-0 flex-1 grid-cols-1 grid-rows-[minmax(0,1fr)] overflow-hidden transition-[min-height] duration-200"
    >
      <textarea
        rows={1}
        {...props}
        value={value}
        className={mergeClassNames(box, 'resize-none bg-transparent outline-none')}
      />
      <div
        aria-hidden="true"
        translate="no"
        className={mergeClassNames(box, 'invisible wrap-break-word whitespace-pre-wrap')}
      >
        {value}{' '}
      </div>
    </div>
  );
}
