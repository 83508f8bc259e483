import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import type { Sticker, StickerPack } from '#core/messages/types.ts';
import { demoStickers } from '../../demo/data.ts';
import { fileUrl, storeFile } from '../../records/files.ts';
import { say } from '../../server/context.ts';
import { readForm } from '../../server/input.ts';
import { refuse } from '../../server/refusal.ts';
import { userRoutes } from '../../server/router.ts';
import { filledText } from '../../server/schemas.ts';
import { collection } from '../../server/store.ts';

/** What a user has gathered; the favourites' order is the user's own. */
interface StickerShelf {
  id: string;
  packIds: readonly string[];
  favorites: readonly string[];
}

const shelves = collection<StickerShelf>('sticker-shelves');
/** The users' own pictures as stickers. */
const ownStickers = collection<Sticker>('stickers');

const shelfOf = (userId: string): StickerShelf =>
  shelves.get(userId) ?? { id: userId, packIds: [demoStickers.id], favorites: [] };

const packStickers = (): Sticker[] =>
  demoStickers.stickers.map(({ id, file, description }) => ({
    id,
    fileUrl: `/files/sticker-${file}`,
    description: say(description),
  }));

const packs = (): StickerPack[] => [
  {
    packId: demoStickers.id,
    name: say(demoStickers.name),
    description: say(demoStickers.description),
    coverUrl: `/files/sticker-${demoStickers.cover}`,
    isOfficial: demoStickers.official,
  },
];

const findSticker = (id: string): Sticker | undefined =>
  ownStickers.get(id) ?? packStickers().find((sticker) => sticker.id === id);

function toFront(userId: string, stickerId: string): void {
  if (!findSticker(stickerId)) refuse(404, 'NOT_FOUND', 'No such sticker.');
  const shelf = shelfOf(userId);
  shelves.put({ ...shelf, favorites: [stickerId, ...shelf.favorites.filter((id) => id !== stickerId)] });
}

export const stickerRoutes = userRoutes({
  'GET /stickers/packs': ({ user }): { packs: StickerPack[] } => ({
    packs: packs().filter(({ packId }) => shelfOf(user.id).packIds.includes(packId)),
  }),
  'GET /stickers/store': (): { packs: StickerPack[] } => ({ packs: packs() }),
  'GET /stickers/packs/:id/stickers': ({ params }): { stickers: Sticker[] } => ({
    stickers: params.id === demoStickers.id ? packStickers() : [],
  }),
  'POST /stickers/packs/:id/add': ({ user, params }) => {
    const shelf = shelfOf(user.id);
    shelves.put({ ...shelf, packIds: [...new Set([...shelf.packIds, params.id])] });
  },
  'DELETE /stickers/packs/:id': ({ user, params }) => {
    const shelf = shelfOf(user.id);
    shelves.put({ ...shelf, packIds: shelf.packIds.filter((id) => id !== params.id) });
  },

  'GET /stickers/favorites': ({ user }): { stickers: Sticker[] } => ({
    stickers: shelfOf(user.id).favorites.flatMap((id) => findSticker(id) ?? []),
  }),
  'POST /stickers/favorites': ({ user, readBody }) =>
    toFront(user.id, readBody(v.object({ stickerId: v.string() })).stickerId),
  'POST /stickers/favorites/:id/move-to-front': ({ user, params }) => toFront(user.id, params.id),
  'DELETE /stickers/favorites/:id': ({ user, params }) => {
    const shelf = shelfOf(user.id);
    shelves.put({ ...shelf, favorites: shelf.favorites.filter((id) => id !== params.id) });
  },
  'POST /stickers/favorites/collect-image': ({ user, readBody }) => {
    const { imageUrl } = readBody(v.object({ imageUrl: filledText() }));
    const sticker = ownStickers.put({ id: randomUUID(), fileUrl: imageUrl });
    toFront(user.id, sticker.id);
    return { sticker };
  },

  /** Uploaded pictures become stickers; the client then adds them to the favourites. */
  'POST /stickers/upload': async ({ user, request }) => {
    const { uploads } = await readForm(request);
    const stored = await Promise.all(uploads.map((file) => storeFile(user.id, file, { groupKind: 'sticker' })));
    return {
      stickers: stored.map((file) => ({ sticker: ownStickers.put({ id: randomUUID(), fileUrl: fileUrl(file) }) })),
    };
  },
  'POST /stickers/use': () => undefined,
});
