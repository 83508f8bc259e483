import { useEffect, useState } from 'react';
import { loadImage } from '#core/media/canvas.ts';
import { toDisplayableImage } from '#shell/images/prepareImage.ts';

export interface ImageSize {
  width: number;
  height: number;
}

export interface ImagePreview {
  /** The given file, or the JPEG that a HEIC file has become. */
  file: File;
  url: string;
  /** As the image is shown, that is, after its EXIF rotation. */
  size: ImageSize;
}

/** A file as an image on this page. Undefined while it loads, and for good if the browser cannot decode it. */
export function useImagePreview(source: File | null | undefined): ImagePreview | undefined {
  const [loaded, setLoaded] = useState<{ source: File; preview: ImagePreview }>();

  useEffect(() => {
    if (!source) return undefined;
    let url: string | undefined;
    let isWanted = true;
    const load = async () => {
      const file = await toDisplayableImage(source);
      if (!isWanted) return;
      url = URL.createObjectURL(file);
      const { naturalWidth: width, naturalHeight: height } = await loadImage(url);
      if (isWanted) setLoaded({ source, preview: { file, url, size: { width, height } } });
    };
    load().catch(() => {});
    return () => {
      isWanted = false;
      setLoaded(undefined);
      if (url) URL.revokeObjectURL(url);
    };
  }, [source]);

  return loaded?.source === source ? loaded?.preview : undefined;
}
