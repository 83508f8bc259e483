import { getGlobalWindow } from './runtime.ts';

/** Fails where there is no clipboard to write to, as on pages that are not served securely. */
export async function copyTextToClipboard(text: string): Promise<void> {
  const clipboard = getGlobalWindow()?.navigator.clipboard as Clipboard | undefined;
  if (!clipboard) throw new Error('Clipboard API is not available in the current runtime');
  await clipboard.writeText(text);
}
