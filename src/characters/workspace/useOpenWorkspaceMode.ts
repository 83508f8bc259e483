import { useCallback } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { type WorkspaceMode, workspaceRoute } from '#conversations/createCharacterFlow.ts';
import { fieldsOf } from '#core/lib/read.ts';
import { paths } from '#shell/navigation/paths.ts';
import { canGoBack } from '#shell/navigation/useStackNavigation.ts';
import type { WorkspaceVisit } from './visit.ts';

/**
 * The other modes share one history entry above the quick mode's. So the way back finds the form as it was left, and
 * a phone does not pile up pages.
 */
export function useOpenWorkspaceMode({ characterId, openedWith }: WorkspaceVisit, current: WorkspaceMode) {
  const navigate = useNavigate();
  const { state } = useLocation();
  const isAboveQuickMode = current === 'quick' || fieldsOf(state).isAboveQuickMode === true;
  return useCallback(
    (mode: WorkspaceMode) => {
      const path = characterId ? paths.editWorkspaceMode(characterId, mode) : workspaceRoute(mode).to;
      if (mode !== 'quick') {
        void navigate(path, { replace: current !== 'quick', state: { ...openedWith, isAboveQuickMode } });
      } else if (isAboveQuickMode && canGoBack()) {
        void navigate(-1);
      } else {
        void navigate(path, { replace: true, state: openedWith });
      }
    },
    [navigate, characterId, openedWith, current, isAboveQuickMode],
  );
}
