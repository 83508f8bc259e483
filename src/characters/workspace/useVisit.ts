import { useEffect, useEffectEvent, useState } from 'react';
import type { WorkspaceMode } from '#conversations/createCharacterFlow.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { usePageIsActive } from '#shell/navigation/pageActivity.ts';
import { restoreDraft } from './cloudDraft.ts';
import { writeImageChoices } from './imageChoices.ts';
import { creationVisit, holdVisit, type WorkspaceVisit } from './visit.ts';

function beginVisit(visit: WorkspaceVisit, mode: WorkspaceMode): void {
  const { characterId, openedWith, store } = visit;
  visit.phase = 'open';
  trackEvent('create_workspace_entered', { mode, hasDraft: Boolean(openedWith.templateId || openedWith.coreSetup) });
  // An edit leaves nothing behind that the next new character would find.
  if (characterId) return;
  writeImageChoices(store.getState());
  store.subscribe((state, previous) => {
    if (visit.phase === 'open') writeImageChoices(state, previous);
  });
  void restoreDraft(visit);
}

/** The visit that this page shows. The first page to show one begins it. */
export function useVisit(findVisit: () => WorkspaceVisit, mode: WorkspaceMode): WorkspaceVisit {
  const [visit, setVisit] = useState(findVisit);

  // On a phone the page stays mounted under the new character's chat. Coming back finds it empty.
  const isActive = usePageIsActive();
  const [wasActive, setWasActive] = useState(isActive);
  if (isActive !== wasActive) {
    setWasActive(isActive);
    if (isActive && visit.phase === 'ended' && !visit.characterId) setVisit(creationVisit({}));
  }

  const begin = useEffectEvent(() => beginVisit(visit, mode));
  useEffect(() => {
    if (visit.phase === 'new') begin();
    return holdVisit(visit);
  }, [visit]);
  return visit;
}
