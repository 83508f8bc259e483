import { Search, SearchX, X } from 'lucide-react';
import { useEffect, type ReactNode, type Ref } from 'react';
import { trackEvent } from '#shell/analytics/trackEvent.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import { Input } from '#shell/ui/Input.tsx';
import { DiscoverCardList, PlazaSearchSkeleton } from './DiscoverCardList.tsx';
import type { DiscoverFeedItem } from './recommendedMix.ts';
import type { CardActions } from './useCardActions.ts';

interface PlazaSearchBarProps {
  value: string;
  onChange: (value: string) => void;
  isActive: boolean;
  onFocus: () => void;
  onCancel: () => void;
  onClear: () => void;
  inputRef: Ref<HTMLInputElement>;
  /** Gives way to the cancel button while the search is active. */
  rightSlot?: ReactNode;
}

export function PlazaSearchBar(props: PlazaSearchBarProps) {
  const { value, onChange, isActive, onFocus, onCancel, onClear, inputRef, rightSlot } = props;
  const { plaza_page: texts } = useI18n();
  return (
    <div role="search" data-testid="plaza-search-bar" className="flex min-h-11 items-center gap-1">
      <div className="relative min-w-0 flex-1 md:max-w-90">
        <Search
          aria-hidden="true"
          className="text-muted pointer-events-none absolute top-1/2 left-3.5 size-4 -translate-y-1/2"
        />
        <Input
          ref={inputRef}
          enterKeyHint="search"
          aria-label={texts.search_placeholder}
          placeholder={texts.search_placeholder}
          data-testid="plaza-search-input"
          value={value}
          onChange={(event) => onChange(event.target.value)}
          onFocus={() => {
            trackEvent('discover_search_focused');
            onFocus();
          }}
          className="block h-auto min-h-9 rounded-full px-9.5 md:text-sm"
        />
        {value && (
          <button
            type="button"
            aria-label="清除"
            data-testid="plaza-search-clear"
            onClick={onClear}
            className="text-muted hover:text-foreground absolute inset-y-0 right-0 grid w-9 place-items-center rounded-full"
          >
            <X size={16} />
          </button>
        )}
      </div>
      {isActive ? (
        <Button
          variant="ghost"
          size="sm"
          data-testid="plaza-search-cancel"
          onClick={onCancel}
          className="-mr-2 text-sm"
        >
          {texts.search_cancel}
        </Button>
      ) : (
        rightSlot
      )}
    </div>
  );
}

interface PlazaSearchResultsProps {
  results: readonly DiscoverFeedItem[];
  isLoading: boolean;
  query: string;
  actions: CardActions;
  /** Given when one of the searches has failed. */
  onRetry?: () => void;
}

export function PlazaSearchResults({ results, isLoading, query, actions, onRetry }: PlazaSearchResultsProps) {
  const { plaza_page: texts } = useI18n();
  const resultCount = results.length;
  useEffect(() => {
    if (!isLoading) trackEvent('discover_search_performed', { query, resultCount });
  }, [isLoading, query, resultCount]);

  if (isLoading) {
    return (
      <div data-testid="plaza-search-loading">
        <PlazaSearchSkeleton />
      </div>
    );
  }
  if (resultCount === 0 && !onRetry) {
    // It fades in late: in the pause after a key nothing has been searched for yet.
    return (
      <div key={query} role="status" className="transition-opacity delay-300 starting:opacity-0">
        <EmptyState
          icon={<SearchX />}
          title={texts.search_no_results}
          testId="plaza-search-empty"
          className="min-h-70 justify-center"
        />
      </div>
    );
  }
  return (
    <div data-testid="plaza-search-results">
      {onRetry && <ErrorCard onRetry={onRetry} className="mb-3" />}
      <DiscoverCardList items={results} actions={actions} />
    </div>
  );
}
