let isReplaced = false;

/** Whether another document is about to take this one's place. A step through the history would stop it from loading. */
export const isDocumentReplaced = (): boolean => isReplaced;

/** Opens the application anew, so that nothing remains that this document holds in memory. */
export function replaceDocument(path: string): void {
  isReplaced = true;
  window.location.replace(path);
}
