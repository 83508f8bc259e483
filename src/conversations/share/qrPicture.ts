import { loadImage } from '#core/media/canvas.ts';
import { safeFileName, saveBlob } from '#core/platform/saveFile.ts';
import type { ShareResource } from './shareResource.ts';

const MARGIN = 28;
const MIN_SIDE = 240;
const MAX_NAME_LENGTH = 80;

export function qrDownloadFileName({ title, qrFilename }: ShareResource): string {
  const name = safeFileName(title, '-', 'vesk-share').replace(/\s+/g, '-').slice(0, MAX_NAME_LENGTH);
  return qrFilename ?? `${name}-qrcode.png`;
}

/** Saves a code that stands on the page as a picture that can be printed and scanned. */
export async function downloadQrCodePng(code: SVGElement, fileName: string): Promise<void> {
  const drawing = new Blob([new XMLSerializer().serializeToString(code)], { type: 'image/svg+xml;charset=utf-8' });
  const url = URL.createObjectURL(drawing);
  try {
    const image = await loadImage(url);
    const codeSide = Math.max(image.width, image.height, MIN_SIDE);
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = codeSide + 2 * MARGIN;
    const context = canvas.getContext('2d');
    if (!context) throw new Error('This page cannot draw');
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    // Its edges stay sharp.
    context.imageSmoothingEnabled = false;
    context.drawImage(image, MARGIN, MARGIN, codeSide, codeSide);
    const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'));
    if (!picture) throw new Error('The picture could not be written');
    saveBlob(picture, fileName);
  } finally {
    URL.revokeObjectURL(url);
  }
}
