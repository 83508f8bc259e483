import { memo, type ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { TextInPieces } from './LongText.tsx';

interface BlockProps {
  testId?: string;
  /** It scrolls past 400 px; "max-h-none" lets it grow. */
  className?: string;
}

/** Raw text, with its line breaks. */
export const TextBlock = ({ testId, className, children }: BlockProps & { children: ReactNode }) => (
  <pre
    tabIndex={0}
    data-testid={testId}
    className={mergeClassNames(
      'bg-page text-2xs max-h-100 overflow-y-auto rounded-md p-3 font-mono leading-relaxed wrap-anywhere whitespace-pre-wrap -outline-offset-2',
      className,
    )}
  >
    {typeof children === 'string' ? <TextInPieces text={children} /> : children}
  </pre>
);

/** Past this many characters the colours would cost more elements than they are worth. */
const LONGEST_COLOURED = 20_000;

/** A line of indented JSON: its indent, its key, and a number or constant as its value. */
const LINE = /^( *)("(?:[^"\\]|\\.)*"(?=: ))?(: )?(-?\d[\d.e+-]*|true|false|null)?(.*)$/s;

function colourLine(line: string, index: number) {
  const [, indent, key, colon, constant, rest] = LINE.exec(line) ?? [];
  return (
    <span key={index}>
      {index > 0 && '\n'}
      {indent}
      {key && <span className="text-tone-info">{key}</span>}
      {colon}
      {constant && <span className="text-tone-orange">{constant}</span>}
      {rest}
    </span>
  );
}

export const JsonBlock = memo(function JsonBlock({ value, ...props }: BlockProps & { value: unknown }) {
  const json = JSON.stringify(value ?? null, null, 2);
  return <TextBlock {...props}>{json.length > LONGEST_COLOURED ? json : json.split('\n').map(colourLine)}</TextBlock>;
});
