import type { ReactNode } from 'react';
import { cutText, inline } from './pieces.ts';
import { WechatEmojiText } from './wechatEmoji.tsx';

const lineBreak = <br />;

/** Renders a text line by line. */
export const renderLines = (text: string, renderLine: (line: string) => ReactNode): ReactNode =>
  inline(text.split('\n').flatMap((line, i) => (i > 0 ? [lineBreak, renderLine(line)] : [renderLine(line)])));

/** What people write: of its markup only emoji are rendered. */
export const renderPlainMessageText = (text: string): ReactNode =>
  renderLines(text, (line) => <WechatEmojiText text={line} />);

// Markup within a line

interface Form {
  pattern: RegExp;
  render: (inner: string, target: string) => ReactNode;
}

const renderCode = (code: string) => (
  <code className="chat-rich-inline-code bg-foreground/8 rounded-xs px-1 py-0.5 font-mono text-[0.9em]">{code}</code>
);

const forms: readonly Form[] = [
  { pattern: /```(.*?)```/g, render: renderCode },
  { pattern: /`([^`]+)`/g, render: renderCode },
  { pattern: /\*\*([^*]+)\*\*/g, render: (bold) => <strong className="font-semibold">{bold}</strong> },
  {
    pattern: /\[([^\]]+)\]\(([^)]+)\)/g,
    render: (label, target) => (
      <a
        href={target.startsWith('http') ? target : '#'}
        target="_blank"
        rel="noopener noreferrer"
        className="chat-rich-link text-accent break-all underline underline-offset-2"
      >
        {label}
      </a>
    ),
  },
];

/** Models write tags now and then. What merely holds a "<", such as "I <3 you", stays. */
const drawText = (text: string) => <WechatEmojiText text={text.replace(/<[a-z/!][^>]*>/gi, '')} />;

/** One line of a character's text: code, bold, links and emoji. */
export function renderRichText(line: string): ReactNode {
  let pieces: ReactNode[] = [line];
  for (const { pattern, render } of forms) {
    pieces = pieces.flatMap((piece) =>
      typeof piece === 'string'
        ? cutText(piece, pattern, ([, inner = '', target = '']) => render(inner, target))
        : piece,
    );
  }
  return inline(pieces.map((piece) => (typeof piece === 'string' ? drawText(piece) : piece)));
}

// What characters do rather than say

interface OfflineActionSegment {
  type: 'text' | 'offline_action';
  content: string;
}

const offlineAction = /(?<!\*)\*([^*]+)\*(?!\*)|（([^）]+)）/g;

/** The segments of each line: actions stand between single asterisks or in full-width parentheses. */
export const splitOfflineActions = (text: string): OfflineActionSegment[][] =>
  text.split('\n').map((line) =>
    cutText(line, offlineAction, ([, starred, bracketed]): OfflineActionSegment => {
      return { type: 'offline_action', content: starred ?? bracketed ?? '' };
    }).map((piece) => (typeof piece === 'string' ? { type: 'text', content: piece } : piece)),
  );

/** A character's text. The actions in it carry the test id, from the second on with their number. */
export function renderMessageText(text: string, offlineActionTestId?: string): ReactNode {
  let actions = 0;
  const renderSegment = ({ type, content }: OfflineActionSegment) => {
    if (type === 'text') return renderRichText(content);
    actions += 1;
    const testId = offlineActionTestId && (actions > 1 ? `${offlineActionTestId}-${actions}` : offlineActionTestId);
    return (
      <span data-testid={testId} className="text-muted text-[0.85em]">
        {/* Some write both signs. */}（{content.replace(/^（(.*)）$/, '$1')}）
      </span>
    );
  };
  return inline(
    splitOfflineActions(text).flatMap((line, i) => {
      const segments = line.map(renderSegment);
      return i > 0 ? [lineBreak, ...segments] : segments;
    }),
  );
}
