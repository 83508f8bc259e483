/** The text in which the last at sign, and whatever follows it, has become a name. */
export function insertMention(text: string, name: string): string {
  const at = text.lastIndexOf('@');
  return `${at < 0 ? text : text.slice(0, at)}@${name} `;
}
