import type { CharacterDraft } from '#core/media/characterDraft.ts';
import { getCoreProgress, getDetailsProgress } from '../form/formStatus.ts';
import { ProgressBadge } from '../form/ProgressBadge.tsx';
import { useActiveSection } from './useActiveSection.ts';

const sectionIds = ['adopt-section-core', 'adopt-section-details'] as const;

const buildAdoptSections = (snapshot: CharacterDraft) => [
  { id: sectionIds[0], ...getCoreProgress(snapshot) },
  { id: sectionIds[1], ...getDetailsProgress(snapshot) },
];

export function AdoptAnchorNav({ snapshot }: { snapshot: CharacterDraft }) {
  const { activeId, scrollTo } = useActiveSection({ sectionIds });
  return (
    <nav aria-label="章节导航" data-testid="adopt-anchor-nav" className="space-y-1">
      <p data-testid="adopt-anchor-nav-title" className="text-muted text-xs font-medium">
        章节导航
      </p>
      {buildAdoptSections(snapshot).map(({ id, label, badge }) => (
        <button
          key={id}
          type="button"
          data-testid={`adopt-anchor-${id}`}
          data-active={id === activeId || undefined}
          aria-current={id === activeId ? 'step' : undefined}
          onClick={() => scrollTo(id)}
          className="hover:bg-raised data-active:bg-accent-soft -mx-2 flex min-h-10 w-[calc(100%+16px)] items-center gap-2 rounded-lg px-2 text-left text-sm"
        >
          <span className="flex-1">{label}</span>
          {id === activeId && (
            <span data-testid={`adopt-anchor-${id}-current`} className="text-accent text-2xs">
              当前
            </span>
          )}
          <ProgressBadge testId={`adopt-anchor-${id}-badge`}>{badge}</ProgressBadge>
        </button>
      ))}
    </nav>
  );
}
