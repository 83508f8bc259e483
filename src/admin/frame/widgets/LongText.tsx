import { splitIntoPieces } from './textPieces.ts';

const PIECE_SIZE = 4000;

/**
 * The inside of a `<pre>`. Laying out hundreds of kB at once blocks the page, so a long text comes in pieces, of which
 * the browser lays out those near the view. They are inline, so that a copy holds no line break of theirs.
 */
export function TextInPieces({ text }: { text: string }) {
  if (text.length <= PIECE_SIZE) return text;
  return splitIntoPieces(text, PIECE_SIZE).map((piece, index) => (
    <span
      key={index}
      className="inline-block w-full align-top [contain-intrinsic-height:auto_1500px] [content-visibility:auto]"
    >
      {piece}
    </span>
  ));
}

/** Raw text of any length, without a box of its own. */
export const LongText = ({ text }: { text: string }) => (
  <pre className="font-mono text-xs/5 wrap-anywhere whitespace-pre-wrap">
    <TextInPieces text={text} />
  </pre>
);
