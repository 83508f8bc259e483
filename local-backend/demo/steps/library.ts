/*
 * Loads prompt modes, worldbooks with their entries, announcements, card themes and the first
 * sticker pack. The lists are read with a schema each and stored nearly as they are, while themes
 * and stickers come ready-made from modules of the demo.
 */
import * as v from 'valibot';
import { announcements } from '../../records/announcements.ts';
import { cardThemes } from '../../records/cardThemes.ts';
import { promptModeCategories, promptModes } from '../../records/promptModes.ts';
import { FIRST_PACK, stickerPacks, stickers } from '../../records/stickers.ts';
import { EntryFields, worldbookEntries, worldbooks, worldbookScopes } from '../../records/worldbooks.ts';
import { timeText } from '../../server/context.ts';
import { identityCardThemes } from '../cardThemes.ts';
import { demoStickers } from '../data.ts';
import { demoList, demoText, demoTime } from '../read.ts';

const Mode = v.object({
  id: v.string(),
  name: demoText,
  category: v.picklist(promptModeCategories),
  description: demoText,
  content: v.string(),
  tags: v.array(v.string()),
  isPublic: v.boolean(),
  source: v.picklist(['system', 'user', 'community']),
  userId: v.optional(v.string()),
});

/**
 * Both targets may be left out of a sample and then become null, so a stored book has the two
 * fields whatever its scope.
 */
const Worldbook = v.object({
  id: v.string(),
  name: v.string(),
  scope: v.picklist(worldbookScopes),
  targetGroupKey: v.nullish(v.string(), null),
  targetCharacterId: v.nullish(v.string(), null),
  priority: v.number(),
  tokenBudget: v.number(),
  enabled: v.boolean(),
});

/**
 * Entries reuse the field rules of the worldbook records and add the ids, so a change to
 * EntryFields applies to the samples as well.
 */
const WorldbookEntry = v.object({ ...EntryFields.entries, id: v.string(), collectionId: v.string() });

const PastAnnouncement = v.object({
  id: v.string(),
  createdAt: demoTime,
  title: demoText,
  summary: v.optional(demoText),
  highlights: v.optional(v.array(demoText), []),
  details: v.optional(demoText),
  isActive: v.boolean(),
  forceShowOnce: v.boolean(),
});

function loadStickerPack(): void {
  const { name, description, official, cover } = demoStickers;
  for (const sticker of demoStickers.stickers) {
    stickers.put({ id: sticker.id, fileUrl: `/files/sticker-${sticker.file}`, description: sticker.description });
  }
  // The pack refers to its stickers by id, in the order of the sample list. The same list feeds
  // the loop above, so each id here has a sticker.
  const stickerIds = demoStickers.stickers.map((sticker) => sticker.id);
  stickerPacks.put({
    id: FIRST_PACK,
    name,
    description,
    coverUrl: `/files/sticker-${cover}`,
    isOfficial: official,
    isPublic: true,
    stickerIds,
  });
}

/** The content that staff look after. */
export function loadLibrary(): void {
  // Sample modes have no times of their own, so they all share this one pair.
  const stamps = { createdAt: timeText(), updatedAt: timeText() };
  for (const mode of demoList('life', 'promptModes', Mode)) promptModes.put({ ...mode, ...stamps });
  for (const book of demoList('operations', 'worldbookCollections', Worldbook)) worldbooks.put(book);
  for (const entry of demoList('operations', 'worldbookEntries', WorldbookEntry)) worldbookEntries.put(entry);
  for (const past of demoList('operations', 'announcements', PastAnnouncement)) announcements.put(past);
  for (const theme of identityCardThemes) cardThemes.put(theme);
  loadStickerPack();
}
