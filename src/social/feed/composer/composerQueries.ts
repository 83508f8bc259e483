import { uploadFile } from '#core/http/files.ts';
import { mutationOptions } from '#core/query/mutations.ts';

const uploadImage = async (file: File): Promise<string> =>
  (await uploadFile(file, { preset: 'content', visibility: 'public' })).url;

/** Returns the addresses of the images, in their order. */
export const uploadPostImagesMutation = mutationOptions({
  mutationFn: (files: readonly File[]) => Promise.all(files.map(uploadImage)),
});
