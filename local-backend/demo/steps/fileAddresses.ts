/*
 * Passes stored records through withoutHosts and writes them back: whole records in five
 * collections, but in messages just the invitation cards.
 */
import { characters } from '../../records/characters.ts';
import { drafts } from '../../records/drafts.ts';
import { messages } from '../../records/messages.ts';
import { personalizations } from '../../records/personalizations.ts';
import { withoutHosts } from '../../records/pictures.ts';
import { stickers } from '../../records/stickers.ts';
import { isRecord, parseJson } from '../../server/read.ts';
import type { Collection } from '../../server/store.ts';
import { users } from '../../server/users.ts';

function convert<T extends { id: string }>(records: Collection<T>): void {
  for (const record of records.all()) records.put(withoutHosts(record));
}

/** An earlier version kept the addresses of uploaded pictures as they came, with the host of the page. */
export function convertFileAddresses(): void {
  convert(users);
  convert(characters);
  convert(personalizations);
  convert(drafts);
  convert(stickers);
  // An invitation card is JSON inside the message's text, so it is parsed, converted and written
  // out again as a string. Other messages yield false here, fail the isRecord test and keep their
  // content.
  for (const { id, content, contentType } of messages.all()) {
    const card = contentType === 'character_invitation' && typeof content === 'string' && parseJson(content);
    if (isRecord(card)) messages.patch(id, { content: JSON.stringify(withoutHosts(card)) });
  }
}
