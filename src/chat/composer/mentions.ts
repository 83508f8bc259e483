/** Whether the text ends in an at sign, or in a name that is being typed after one. */
export const endsInMention = (text: string): boolean => /@[^\s@]*$/.test(text);

/** The text in which the last at sign, and whatever follows it, has become a name. */
export function insertMention(text: string, name: string): string {
  const at = text.lastIndexOf('@');
  return `${at < 0 ? text : text.slice(0, at)}@${name} `;
}
