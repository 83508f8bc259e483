import { drawFitted, loadImage } from './canvas.ts';

export const isHeicFile = ({ type, name }: File): boolean =>
  /^image\/hei[cf](-sequence)?$/i.test(type) || /\.hei[cf]$/i.test(name);

/** Not every system knows the type of every picture: then its name tells. */
export const isImageFile = ({ type, name }: File): boolean =>
  type.startsWith('image/') || /\.(hei[cf]|jpe?g|png|webp|gif|bmp|avif)$/i.test(name);

const extensions: Readonly<Record<string, string>> = { 'image/webp': 'webp', 'image/png': 'png' };

/** The file that a picture has become: photo.png, made smaller, is photo-optimized.webp. */
function namedLike({ name }: File, content: Blob, suffix = ''): File {
  const base = name.replace(/\.[^.]*$/, '') || 'image';
  return new File([content], `${base}${suffix}.${extensions[content.type] ?? 'jpg'}`, { type: content.type });
}

/** The converter is large: it comes with the first picture that needs it. */
export async function convertHeicToJpeg(file: File): Promise<File> {
  const { heicTo } = await import('heic-to/csp');
  return namedLike(file, await heicTo({ blob: file, type: 'image/jpeg', quality: 0.92 }));
}

/** A file that every browser can show, not only the one that picked it. They all apply an EXIF rotation themselves. */
export const toDisplayableImage = async (file: File): Promise<File> =>
  isHeicFile(file) ? convertHeicToJpeg(file) : file;

/** Loads a picture for as long as `work` needs it. Only Apple's browsers read HEIC by themselves. */
async function withPicture<T>(file: File, work: (picture: HTMLImageElement) => T): Promise<Awaited<T>> {
  const url = URL.createObjectURL(file);
  try {
    return await work(await loadImage(url));
  } catch (cause) {
    if (isHeicFile(file)) return await withPicture(await convertHeicToJpeg(file), work);
    throw new Error('无法读取图片', { cause });
  } finally {
    URL.revokeObjectURL(url);
  }
}

export const readImageDimensions = (file: File): Promise<{ width: number; height: number }> =>
  withPicture(file, ({ naturalWidth: width, naturalHeight: height }) => ({ width, height }));

interface Encoding {
  quality: number;
  /** Put behind the name, before its ending. */
  fileNameSuffix: string;
}

function isTransparent(canvas: HTMLCanvasElement): boolean {
  const pixels = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height).data ?? [];
  // A photograph has millions: a callback for each would take twenty times as long.
  for (let alpha = 3; alpha < pixels.length; alpha += 4) if (pixels[alpha] !== 255) return true;
  return false;
}

/** What a canvas shows, as a file; undefined where the browser can write none. */
async function encode(canvas: HTMLCanvasElement, source: File, options: Encoding): Promise<File | undefined> {
  const { quality, fileNameSuffix } = options;
  const write = (type: string) => new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality));
  const wanted = await write('image/webp');
  // Safari gives a PNG instead, ten times as large as a JPEG. Only what is transparent needs it.
  const isGood = wanted && wanted.size > 0 && (wanted.type === 'image/webp' || isTransparent(canvas));
  const content = isGood ? wanted : await write('image/jpeg');
  return content?.size ? namedLike(source, content, fileNameSuffix) : undefined;
}

/** Pictures that `redraw` has made. Doing it again would only blur them. */
const redrawn = new WeakSet<File>();

/** A new file of what `draw` makes of a picture. Nothing else is taken over, such as the place where it was taken. */
export async function redraw(
  file: File,
  draw: (picture: HTMLImageElement) => HTMLCanvasElement | undefined,
  encoding: Encoding,
): Promise<File> {
  const made = await withPicture(file, (picture) => {
    const canvas = draw(picture);
    return canvas && encode(canvas, file, encoding);
  });
  if (!made) throw new Error('图片处理失败，请尝试其他图片格式');
  redrawn.add(made);
  return made;
}

/** Upright and never enlarged. */
const fitInto = (file: File, maxSize: number, encoding: Encoding): Promise<File> =>
  redraw(file, (picture) => drawFitted(picture, maxSize, maxSize), encoding);

export const AVATAR_SIZES = { tiny: 56, small: 128, medium: 512 };

/** What a picture is for. */
const presets = {
  avatar: { maxSize: AVATAR_SIZES.medium, quality: 0.86, fileNameSuffix: '-avatar', mayMove: true },
  sticker: { maxSize: 512, quality: 0.9, fileNameSuffix: '-sticker', mayMove: true },
  character: { maxSize: 2048, quality: 0.9, fileNameSuffix: '-optimized', mayMove: true },
  content: { maxSize: 2048, quality: 0.9, fileNameSuffix: '-optimized', mayMove: false },
};

export type ImagePreset = keyof typeof presets;

/** Pictures that move say so at their beginning. */
const isAnimated = async (file: File): Promise<boolean> =>
  /^(GIF8|.{4}ftypavis|RIFF.+WEBP.+ANIM|.PNG.+acTL)/s.test(await file.slice(0, 10_000).text());

/** A picture as others may have it: upright, no larger than its use needs, and without the place where it was taken. */
export async function optimizeImageForUpload(file: File, preset: ImagePreset): Promise<File> {
  const { maxSize, mayMove, ...encoding } = presets[preset];
  if (redrawn.has(file)) return file;
  if (!mayMove || !(await isAnimated(file))) return fitInto(file, maxSize, encoding);
  // On a canvas it would stand still.
  await readImageDimensions(file);
  return file;
}

/** An avatar in the sizes in which it is shown. */
export async function makeAvatarVariantFiles(file: File): Promise<Record<keyof typeof AVATAR_SIZES, File>> {
  const { quality, fileNameSuffix } = presets.avatar;
  const avatar = await fitInto(file, AVATAR_SIZES.medium, { quality, fileNameSuffix });
  const [tiny, small, medium] = await Promise.all([
    fitInto(avatar, AVATAR_SIZES.tiny, { quality, fileNameSuffix: '-tiny' }),
    fitInto(avatar, AVATAR_SIZES.small, { quality, fileNameSuffix: '-small' }),
    fitInto(avatar, AVATAR_SIZES.medium, { quality, fileNameSuffix: '-medium' }),
  ]);
  return { tiny, small, medium };
}
