/** What staff have typed as a list: an item a line, or between commas of either width. */
export const splitItems = (text: string): string[] =>
  text
    .split(/[\n,，]/)
    .map((item) => item.trim())
    .filter(Boolean);
