import { type ReactNode, useMemo } from 'react';
import type { WorkspaceMode } from '#conversations/createCharacterFlow.ts';
import { LeaveDialog } from '#shell/forms/LeaveDialog.tsx';
import { editLeaveTexts } from '#shell/forms/SaveQuestion.tsx';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { useNativeBackRequest } from '#shell/navigation/backButton.ts';
import { DraftConflictDialog } from './DraftConflictDialog.tsx';
import { useOpenWorkspaceMode } from './useOpenWorkspaceMode.ts';
import { useWorkspaceLeaveGuard } from './useWorkspaceLeaveGuard.ts';
import type { WorkspaceVisit } from './visit.ts';
import { WorkspaceContext } from './workspaceContext.ts';

const draftLeaveTexts = {
  ...editLeaveTexts,
  title: '保存草稿？',
  description: '你已填写了部分内容，是否保存为草稿以便下次继续？',
  discardLabel: '不保存',
  saveLabel: '保存草稿',
};

interface WorkspaceFrameProps {
  visit: WorkspaceVisit;
  mode: WorkspaceMode;
  title: string;
  footer?: ReactNode;
  children: ReactNode;
}

/** What all modes share: the header, the way back and the questions. */
export function WorkspaceFrame({ visit, mode, title, footer, children }: WorkspaceFrameProps) {
  const { leaveDialog, requestBack, allowNextNavigation } = useWorkspaceLeaveGuard(visit);
  const openMode = useOpenWorkspaceMode(visit, mode);
  const workspace = useMemo(
    () => ({
      visit,
      update: visit.store.setState,
      openWorkspaceMode(next: WorkspaceMode) {
        allowNextNavigation();
        openMode(next);
      },
    }),
    [visit, allowNextNavigation, openMode],
  );
  const goBack = () => (mode === 'quick' ? requestBack() : workspace.openWorkspaceMode('quick'));
  useNativeBackRequest(goBack);

  return (
    <WorkspaceContext value={workspace}>
      <StackPage
        // Each mode starts at its top.
        key={mode}
        title={title}
        showDesktopHeader
        headerTestId="create-character-workspace-title"
        backButtonTestId="create-character-workspace-back"
        onBack={goBack}
        containerClassName={mode === 'layout' ? 'px-0 md:max-w-none md:px-0' : undefined}
        contentClassName={mode === 'quick' ? 'pt-0' : 'gap-4 pt-3'}
        footer={footer}
        footerClassName="pt-3 pb-[calc(var(--page-safe-bottom)+4px)] max-md:mb-0 md:pb-4"
      >
        {children}
      </StackPage>
      <LeaveDialog {...leaveDialog} {...(visit.characterId ? editLeaveTexts : draftLeaveTexts)} />
      <DraftConflictDialog />
    </WorkspaceContext>
  );
}
