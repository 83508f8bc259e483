/** A box that takes the next text while one is on its way: what was typed on behind `sent`. */
export const typedSince = (text: string, sent: string): string =>
  text.startsWith(sent) ? text.slice(sent.length) : text;
