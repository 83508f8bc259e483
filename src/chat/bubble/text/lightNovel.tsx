import type { ReactNode } from 'react';
import { renderLines, renderRichText } from './messageText.tsx';
import { cutText, inline, splitParagraphs } from './pieces.ts';

const speech = /^[“「『"](.+)[”」』"]$/s;
const quote = /[“「『"]([^“”「」『』"]{1,240})[”」』"]/gu;
const namesSpeaker = /[：:]/;

/** A paragraph that is all speech, of several lines or with its speaker's name. */
export function isDialogueParagraph(paragraph: string): boolean {
  const spoken = speech.exec(paragraph.trim())?.[1];
  return spoken !== undefined && /[\n：:]/.test(spoken);
}

export const isAsideParagraph = (paragraph: string): boolean => /^（.+）$/s.test(paragraph.trim());

/** One line, in which quotes that name their speaker stand out. */
export const renderQuotedDialogueLine = (line: string): ReactNode =>
  inline(
    cutText(line, quote, ([whole, spoken = '']) =>
      namesSpeaker.test(spoken) ? (
        <span className="text-foreground font-medium">{renderRichText(whole)}</span>
      ) : undefined,
    ).map((piece) => (typeof piece === 'string' ? renderRichText(piece) : piece)),
  );

function styleOf(paragraph: string): string {
  if (isDialogueParagraph(paragraph)) return 'border-l-2 border-accent/50 pl-3 font-medium';
  return isAsideParagraph(paragraph) ? 'text-muted' : 'text-foreground/95';
}

/** A reply as prose: paragraphs of narration, speech and asides. */
export const renderLightNovelText = (text: string): ReactNode => (
  <div data-testid="chat-light-novel-content" className="text-md space-y-3 leading-7">
    {splitParagraphs(text).map((paragraph, i) => (
      <p key={i} className={styleOf(paragraph)}>
        {renderLines(paragraph.replaceAll('\r', ''), renderQuotedDialogueLine)}
      </p>
    ))}
  </div>
);
