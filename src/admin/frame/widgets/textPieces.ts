/** Cuts a text into pieces of at most `size` characters, after a line break wherever one is in reach. */
export function splitIntoPieces(text: string, size: number): string[] {
  const pieces: string[] = [];
  let rest = text;
  while (rest.length > size) {
    const head = rest.slice(0, size);
    // An emoji takes two characters, which must stay together.
    const end = head.lastIndexOf('\n') + 1 || head.replace(/[\uD800-\uDBFF]$/, '').length;
    pieces.push(rest.slice(0, end));
    rest = rest.slice(end);
  }
  return [...pieces, rest];
}
