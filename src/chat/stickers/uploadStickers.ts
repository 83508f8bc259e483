import { addFavoriteSticker } from '#core/api/stickers.ts';
import { uploadFile } from '#core/http/files.ts';
import { isNetworkError, NO_REASON } from '#core/lib/messageOf.ts';
import { isRecord, records, text } from '#core/lib/read.ts';
import { optimizeImageForUpload } from '#core/media/prepareImage.ts';
import { getAccessToken } from '#core/session/tokens.ts';

const MAX_FILES = 9;
// On the page's own origin, wherever the API stands.
const route = '/api/stickers/upload';

/** Makes a sticker of a picture, and returns its id. */
async function createSticker(picked: File): Promise<string> {
  const file = await optimizeImageForUpload(picked, 'sticker');
  await uploadFile(file, { preset: 'sticker', visibility: 'public', groupKind: 'sticker' });
  const body = new FormData();
  body.append('file', file);
  const response = await fetch(route, {
    method: 'POST',
    headers: { Authorization: `Bearer ${getAccessToken()}` },
    body,
  });
  const answer: unknown = response.ok ? await response.json() : undefined;
  const [created] = isRecord(answer) ? records(answer.stickers) : [];
  const id = isRecord(created?.sticker) && text(created.sticker.id);
  if (!id) throw new Error(NO_REASON);
  return id;
}

/** Adds pictures to the favourites. One that is refused makes this fail once the others have been added. */
export async function uploadStickers(files: readonly File[]): Promise<void> {
  let refusal: unknown;
  for (const file of files.slice(0, MAX_FILES)) {
    try {
      await addFavoriteSticker(await createSticker(file));
    } catch (error) {
      // The others would only wait for the same.
      if (isNetworkError(error)) throw error;
      refusal = error;
    }
  }
  if (refusal) throw refusal;
}
