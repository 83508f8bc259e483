import type { UseQueryResult } from '@tanstack/react-query';
import { ChevronLeft, Clock } from 'lucide-react';
import { useEffect } from 'react';
import type { CharacterTimeline } from '#core/api/characters.ts';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { StackPage } from '#shell/layout/StackPage.tsx';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { Skeleton } from '#shell/ui/Skeleton.tsx';

interface TimelineEvent {
  time: string;
  event: string;
}

interface CharacterTimelineViewProps {
  characterId: string;
  characterName: string;
  timeline: UseQueryResult<CharacterTimeline>;
  onBack: () => void;
}

export function CharacterTimelineView({ characterId, characterName, timeline, onBack }: CharacterTimelineViewProps) {
  const { character, layout } = useI18n();
  useEffect(() => trackEvent('character_timeline_viewed', { characterId }), [characterId]);
  const title = characterName + character.todays_timeline;

  const hero = (
    <div className="mx-auto flex items-center gap-3 px-5 pt-[calc(var(--page-safe-top)+8px)] pb-3 md:max-w-2xl md:px-6 md:pt-6">
      <Button
        variant="outline"
        size="icon"
        aria-label={layout.go_back}
        data-testid="timeline-btn-back"
        onClick={onBack}
        className="rounded-full"
      >
        <ChevronLeft size={24} />
      </Button>
      <div className="min-w-0">
        <h1 className="line-clamp-2 text-lg wrap-anywhere">{title}</h1>
        <p className="text-2sm text-muted">{character.see_what_they_did}</p>
      </div>
    </div>
  );
  return (
    <StackPage
      title={title}
      showMobileHeader={false}
      hero={hero}
      contentTestId="timeline-list"
      contentClassName="gap-0"
    >
      <QueryState
        query={timeline}
        loading={<Skeleton count={3} height="h-12" className="w-full! rounded-2xl" />}
        isEmpty={({ events }) => events.length === 0}
        empty={
          <EmptyState
            icon={<span className="grid place-items-center text-2xl leading-none">🌙</span>}
            title={character.no_timeline_records}
            testId="timeline-empty"
          />
        }
      >
        {({ events }) => (
          <>
            <ol>
              {events.map(({ time, activity }, index) => (
                <TimelineEventRow key={index} time={time} event={activity} testId={`timeline-event-${index}`} />
              ))}
            </ol>
            <div data-testid="timeline-future-mask" className="h-20" />
          </>
        )}
      </QueryState>
    </StackPage>
  );
}

const TimelineEventRow = ({ time, event, testId }: TimelineEvent & { testId: string }) => (
  <li data-testid={testId} className="group flex gap-3">
    <div className="flex w-10 shrink-0 flex-col items-center gap-1">
      <span className="bg-accent-soft text-accent grid size-7 place-items-center rounded-full">
        <Clock size={14} />
      </span>
      <span data-testid={`${testId}-time`} className="text-2xs text-muted text-center wrap-anywhere tabular-nums">
        {time}
      </span>
      <span className="bg-line mb-1 min-h-4 w-px flex-1 group-last:invisible" />
    </div>
    <p
      data-testid={`${testId}-activity`}
      className="bg-surface text-md mb-4 min-w-0 flex-1 self-start rounded-2xl border px-4 py-3 wrap-anywhere"
    >
      {event}
    </p>
  </li>
);
