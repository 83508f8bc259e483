import type { UseQueryResult } from '@tanstack/react-query';
import { useSyncExternalStore } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';
import { Button } from '#shell/ui/Button.tsx';
import { FormError } from '#shell/ui/FormError.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { getSubmitLabel, getSubmitStatus, getSubmitToneLabel, type SubmitState, toneStyles } from './formStatus.ts';

interface AdoptSubmitBarProps {
  variant: 'desktop-sticky' | 'mobile-sticky';
  state: SubmitState;
  missingCoreFields: readonly string[];
  /** Finds the world in which a new character will live; null if there is none. */
  worldIdQuery: UseQueryResult<string | null>;
  error: string;
  onCancel?: () => void;
  submitClassName?: string;
}

function subscribeToViewport(onChange: () => void): () => void {
  const listeners = new AbortController();
  for (const type of ['resize', 'scroll']) {
    window.visualViewport?.addEventListener(type, onChange, { signal: listeners.signal });
  }
  return () => listeners.abort();
}

function isKeyboardOpen(): boolean {
  const viewport = window.visualViewport;
  // The viewport's height has fractions, the window's has none.
  return viewport ? window.innerHeight > Math.ceil(viewport.height + viewport.offsetTop) : false;
}

const barStyles = {
  desktop: 'bg-floating fixed right-6 bottom-6 z-30 w-[min(24rem,100vw-3rem)] rounded-2xl border p-4 shadow-lg',
  mobile: 'bg-page fixed inset-x-0 bottom-0 z-30 border-t px-5 pt-3 pb-[max(env(safe-area-inset-bottom),12px)]',
};

export function AdoptSubmitBar({ variant, state, worldIdQuery, error, onCancel, ...props }: AdoptSubmitBarProps) {
  const { adopt_page: t, errors } = useI18n();
  const hasKeyboard = useSyncExternalStore(subscribeToViewport, isKeyboardOpen);
  const isMobile = variant === 'mobile-sticky';
  const place = isMobile ? 'mobile' : 'desktop';
  const { tone, helperText } = getSubmitStatus(state, props.missingCoreFields);
  const lacksWorld = state.mode === 'create' && !worldIdQuery.data;
  const showsStatus = !isMobile || state.mode === 'edit' || state.isUploading;
  return (
    <div
      data-testid={`character-create-submit-bar-${place}`}
      data-keyboard-open={isMobile ? hasKeyboard : undefined}
      className={mergeClassNames('space-y-3', !(isMobile && hasKeyboard) && barStyles[place])}
    >
      {lacksWorld && (
        <QueryState
          query={worldIdQuery}
          loading={<p className="text-muted text-xs">{t.world_loading}</p>}
          errorTitle={errors.world_failed}
        >
          {() => <p className="bg-warning-soft text-warning text-2sm rounded-lg px-3 py-2">{t.world_unavailable}</p>}
        </QueryState>
      )}
      {error && <FormError data-testid="character-create-error">{error}</FormError>}
      {showsStatus && (
        <div
          data-testid="character-create-submit-helper"
          data-tone={tone}
          className={`rounded-lg px-3 py-2 text-xs ${toneStyles[tone]}`}
        >
          <p data-testid="character-create-submit-helper-tone" className="font-medium">
            {getSubmitToneLabel(tone, state.mode)}
          </p>
          <p>{helperText}</p>
        </div>
      )}
      {!isMobile && <p className="text-muted text-xs">{t.advanced_settings_note}</p>}
      <div className="flex gap-2">
        {onCancel && !isMobile && (
          <Button
            variant="outline"
            data-testid="character-create-cancel"
            disabled={state.isSubmitting}
            onClick={onCancel}
          >
            取消
          </Button>
        )}
        <Button
          type="submit"
          data-testid="character-create-submit"
          disabled={state.isSubmitting || state.isUploading || lacksWorld}
          className={mergeClassNames('flex-1', props.submitClassName)}
        >
          {getSubmitLabel(state, t)}
        </Button>
      </div>
    </div>
  );
}
