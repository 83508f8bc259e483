import {
  type CharacterDraftPayload,
  type CloudCharacterDraft,
  commitCharacterDraft,
  createCharacterDraft,
  discardCharacterDraft,
  fetchLatestOpenCharacterDraft,
  sendCharacterDraftBeacon,
  updateCharacterDraft,
} from '#core/api/characterDrafts.ts';
import { ApiError } from '#core/http/apiError.ts';
import { createQueue } from '#core/lib/async.ts';

/** One screen's hold on a server draft. Saves, the discard and the commit go out one after the other. */
export interface DraftSession {
  id: () => string | null;
  /** The user's latest open draft. It stays untouched unless it is taken. */
  latest: () => Promise<CloudCharacterDraft | null>;
  /** Goes on with this draft; with null, the next save starts a new one. */
  take: (draftId: string | null) => void;
  /** For a server that is out of reach: before the next request, takes its latest draft if that passes the test. */
  takeLater: (isSameWork: (draft: CloudCharacterDraft) => boolean) => void;
  /** Starts a draft if there is none. Of the saves that wait for their turn, only the newest is sent. */
  save: (fields: CharacterDraftPayload) => Promise<void>;
  /** Never fails: the draft is forgotten either way. */
  discard: () => Promise<void>;
  /** Turns the draft into a character and gives its id. */
  commit: (fields: CharacterDraftPayload) => Promise<string>;
  /** The last save of a page that may be closing. It starts no draft. */
  beacon: (fields: CharacterDraftPayload) => void;
}

const isClosedDraft = (error: unknown) => error instanceof ApiError && [404, 409, 410].includes(error.statusCode);

export function createDraftSession(): DraftSession {
  const enqueue = createQueue();
  let draftId: string | null = null;
  let waitingSave: { fields: CharacterDraftPayload; done: Promise<void> } | undefined;
  /** A commit whose answer was lost has closed this draft. A new draft would become a second character. */
  let committingId: string | undefined;
  let shouldTake: ((draft: CloudCharacterDraft) => boolean) | undefined;

  const latest = () => fetchLatestOpenCharacterDraft('create');

  async function takeAwaitedDraft(): Promise<void> {
    if (!shouldTake) return;
    const found = await latest();
    if (found && shouldTake?.(found)) draftId = found.id;
    shouldTake = undefined;
  }

  /** Sends for the current draft, or for a new one when there is none or another tab has closed it. */
  async function withDraft<T>(send: (id: string) => Promise<T>): Promise<T> {
    await takeAwaitedDraft();
    if (draftId) {
      const mayReplace = draftId !== committingId;
      try {
        return await send(draftId);
      } catch (error) {
        if (!mayReplace || !isClosedDraft(error)) throw error;
      }
    }
    draftId = (await createCharacterDraft({ mode: 'create' })).id;
    return send(draftId);
  }

  return {
    id: () => draftId,
    latest,
    take(id) {
      draftId = id;
      shouldTake = undefined;
    },
    takeLater(isSameWork) {
      shouldTake = isSameWork;
    },
    save(fields) {
      if (waitingSave) return Object.assign(waitingSave, { fields }).done;
      const save = {
        fields,
        done: enqueue((): Promise<void> => {
          if (waitingSave === save) waitingSave = undefined;
          return withDraft((id) => updateCharacterDraft(id, save.fields));
        }),
      };
      waitingSave = save;
      return save.done;
    },
    discard() {
      waitingSave = undefined;
      return enqueue(async () => {
        await takeAwaitedDraft().catch(() => {});
        shouldTake = undefined;
        const id = draftId;
        draftId = null;
        if (id) await discardCharacterDraft(id).catch(() => {});
      });
    },
    commit(fields) {
      waitingSave = undefined;
      return enqueue(async () => {
        const characterId = await withDraft((id) => {
          committingId = id;
          return commitCharacterDraft({ draftId: id, fields });
        });
        draftId = null;
        return characterId;
      });
    },
    beacon(fields) {
      // A save that still waits would land after the beacon.
      if (waitingSave) waitingSave.fields = fields;
      if (draftId) sendCharacterDraftBeacon(draftId, fields);
    },
  };
}
