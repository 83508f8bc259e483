import { timeoutSignal } from '#core/lib/async.ts';
import { safeHref } from '#core/lib/safeHref.ts';
import { saveBlob } from '#core/platform/saveFile.ts';
import { LONG_TIMEOUT_MS } from './request.ts';

async function fetchBlob(url: string): Promise<Blob> {
  const response = await fetch(url, { signal: timeoutSignal(LONG_TIMEOUT_MS) });
  if (!response.ok) throw new Error(`The file came with status ${response.status}`);
  return response.blob();
}

/** Saves the file at an address. If another host doesn't let scripts read it, it opens in a new tab instead. */
export async function downloadFile(url: string, nameFor: (file: Blob) => string): Promise<void> {
  try {
    const file = await fetchBlob(url);
    saveBlob(file, nameFor(file));
  } catch {
    const address = safeHref(url);
    if (address) window.open(address, '_blank', 'noreferrer');
  }
}
