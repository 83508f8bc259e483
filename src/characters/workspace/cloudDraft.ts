import { type CloudCharacterDraft, discardCharacterDraft } from '#core/api/characterDrafts.ts';
import { hasCharacterDraftContent } from '#core/media/characterDraft.ts';
import { hasWorkspaceChanges, hasWorkspaceDraftContent, toWorkspaceDraftFields } from './values.ts';
import type { WorkspaceVisit } from './visit.ts';

/* The visit's session takes a draft only together with its content. Until then nothing here can overwrite it. */

export function continueDraft({ store, draft }: WorkspaceVisit, { id, payload }: CloudCharacterDraft): void {
  draft.take(id);
  store.setState(({ untouched }) => ({ ...payload, untouched: { ...untouched, ...payload }, offeredDraft: null }));
}

export function dropDraft({ store }: WorkspaceVisit, { id }: CloudCharacterDraft): void {
  store.setState({ offeredDraft: null });
  discardCharacterDraft(id).catch(() => {});
}

/** Puts the latest open draft into the page, or asks first where it would replace something. */
export async function restoreDraft(visit: WorkspaceVisit): Promise<void> {
  const found = await visit.draft.latest().catch(() => null);
  const state = visit.store.getState();
  // With an id of its own, the visit was saved meanwhile.
  if (!found || visit.phase === 'ended' || visit.draft.id() || state.isSubmitting) return;

  const { name, coreSetup, templateId } = visit.openedWith;
  const mustAsk = name || coreSetup || templateId || hasWorkspaceChanges(state, state.untouched);
  if (!hasCharacterDraftContent(found.payload)) dropDraft(visit, found);
  else if (mustAsk) visit.store.setState({ offeredDraft: found });
  else continueDraft(visit, found);
}

export const saveDraft = ({ store, draft }: WorkspaceVisit): Promise<void> =>
  draft.save(toWorkspaceDraftFields(store.getState()));

export function saveDraftAtHiding({ store, draft }: WorkspaceVisit): void {
  const values = store.getState();
  if (hasWorkspaceDraftContent(values)) draft.beacon(toWorkspaceDraftFields(values));
}
