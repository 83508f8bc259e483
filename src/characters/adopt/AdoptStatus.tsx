import type { ReactNode } from 'react';
import type { CharacterDraft } from '#core/media/characterDraft.ts';
import {
  getCoreProgress,
  getDetailsProgress,
  getSubmitStatus,
  getSubmitToneLabel,
  listMissingCoreFields,
  type SectionProgress,
  toneStyles,
} from '../form/formStatus.ts';
import { ProgressBadge } from '../form/ProgressBadge.tsx';
import { AdoptAnchorNav } from './AdoptAnchorNav.tsx';

interface AdoptStatusProps {
  snapshot: CharacterDraft;
  /** Where the draft is kept. */
  draftNote: string | undefined;
}

/** The side column of a desktop. */
export const AdoptDesktopAnchorShell = ({ snapshot, draftNote }: AdoptStatusProps) => (
  <div data-testid="adopt-desktop-anchor-shell" className="w-60 shrink-0 max-md:hidden">
    <div data-testid="adopt-desktop-anchor-card" className="bg-surface sticky top-24 space-y-5 rounded-2xl border p-4">
      <SubmitStatusCard
        snapshot={snapshot}
        testId="adopt-desktop-anchor-status"
        toneTestId="adopt-desktop-anchor-status-tone"
      />
      <AdoptAnchorNav snapshot={snapshot} />
      <div className="space-y-3">
        <p className="text-muted text-xs font-medium">填写进度</p>
        <SectionProgressCard {...getCoreProgress(snapshot)} helperText={undefined} testId="adopt-desktop-core-status" />
        <SectionProgressCard {...getDetailsProgress(snapshot)} testId="adopt-desktop-details-status" />
      </div>
      {draftNote && (
        <p data-testid="adopt-draft-status" className="text-muted border-t pt-4 text-xs">
          {draftNote}
        </p>
      )}
    </div>
  </div>
);

/** The same above the form of a phone. */
export const AdoptMobileStatus = ({ snapshot, draftNote }: AdoptStatusProps) => (
  <div className="bg-surface rounded-2xl border p-4 md:hidden">
    <SubmitStatusCard
      snapshot={snapshot}
      testId="adopt-mobile-section-status"
      toneTestId="adopt-mobile-status-tone"
      helperTestId="adopt-mobile-status-helper"
    >
      {draftNote && (
        <p data-testid="adopt-mobile-draft-status" className="text-muted text-xs">
          {draftNote}
        </p>
      )}
      <SectionProgressCard {...getCoreProgress(snapshot)} helperText={undefined} testId="adopt-mobile-core-status" />
      <SectionProgressCard {...getDetailsProgress(snapshot)} testId="adopt-mobile-details-status" />
    </SubmitStatusCard>
  </div>
);

interface SubmitStatusCardProps {
  snapshot: CharacterDraft;
  testId: string;
  toneTestId: string;
  /** With it the status text stands in a toned block. */
  helperTestId?: string;
  children?: ReactNode;
}

function SubmitStatusCard({ snapshot, testId, toneTestId, helperTestId, children }: SubmitStatusCardProps) {
  const { tone, helperText } = getSubmitStatus({ mode: 'create' }, listMissingCoreFields(snapshot));
  return (
    <div data-testid={testId} className="space-y-3">
      <div className="flex items-center justify-between gap-2">
        <p className="text-sm font-medium">当前状态</p>
        <span
          data-testid={toneTestId}
          data-tone={tone}
          className={`text-2xs rounded-sm px-1.5 py-0.5 ${toneStyles[tone]}`}
        >
          {getSubmitToneLabel(tone, 'create')}
        </span>
      </div>
      {helperTestId ? (
        <p data-testid={helperTestId} data-tone={tone} className={`rounded-lg px-3 py-2 text-xs ${toneStyles[tone]}`}>
          {helperText}
        </p>
      ) : (
        <p className="text-muted text-xs">{helperText}</p>
      )}
      {children}
    </div>
  );
}

const SectionProgressCard = ({ label, badge, helperText, testId }: SectionProgress & { testId: string }) => (
  <div data-testid={testId}>
    <div className="text-2sm flex items-center justify-between gap-2">
      {label}
      <ProgressBadge>{badge}</ProgressBadge>
    </div>
    {helperText && <p className="text-muted mt-0.5 text-xs">{helperText}</p>}
  </div>
);
