import { api } from '#core/http/request.ts';
import { apiPath } from '#core/lib/path.ts';
import { fieldsOf, filledText, type Loose, optionalText, readList, text, texts } from '#core/lib/read.ts';

export interface NotebookEntry {
  id: string;
  /** "diary", "reflection", "observation", "plan", "dream", "note", or a kind that came later. */
  entryType: string;
  title?: string;
  content: string;
  mood?: string;
  tags: string[];
  createdAt: string;
}

export interface NotebookPage {
  entries: NotebookEntry[];
  nextCursor: string | null;
}

function readEntry(raw: Loose): NotebookEntry | undefined {
  const id = filledText(raw.id);
  if (!id) return undefined;
  return {
    id,
    entryType: text(raw.entryType),
    title: optionalText(raw.title),
    content: text(raw.content),
    mood: optionalText(raw.mood),
    tags: texts(raw.tags),
    createdAt: text(raw.createdAt),
  };
}

export async function getNotebookEntries(
  characterId: string,
  query: { limit: number; cursor?: string },
): Promise<NotebookPage> {
  const answer = fieldsOf(await api.get(apiPath`/characters/${characterId}/notebook/entries`, query));
  // An empty cursor would bring the first page again, without end.
  return { entries: readList(answer.entries, readEntry), nextCursor: filledText(answer.nextCursor) };
}
