import { uploadFile } from '#core/http/files.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { isImageFile, optimizeImageForUpload } from '#shell/images/prepareImage.ts';

async function uploadImage(file: File): Promise<string> {
  if (!isImageFile(file)) throw new Error('Not an image');
  const { url } = await uploadFile(await optimizeImageForUpload(file, 'content'), { visibility: 'public' });
  return url;
}

/** Returns the addresses of the images, in their order. */
export const uploadPostImagesMutation = mutationOptions({
  mutationFn: (files: readonly File[]) => Promise.all(files.map(uploadImage)),
});
