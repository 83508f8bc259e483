import { Component, type ErrorInfo, type ReactNode, startTransition } from 'react';
import { logger } from '#core/platform/logger.ts';
import { useI18n } from '#shell/i18n/useI18n.ts';

interface RowBoundaryProps {
  /** What the row shows. With another version of it the row is tried again. */
  record: unknown;
  /** In place of the usual line of text. */
  fallback?: ReactNode | ((retry: () => void) => ReactNode);
  children: ReactNode;
}

interface RowBoundaryState {
  record: unknown;
  hasError: boolean;
}

/** Lets one row of a list fail alone. */
export class RowBoundary extends Component<RowBoundaryProps, RowBoundaryState> {
  override state = { record: this.props.record, hasError: false };

  static getDerivedStateFromProps({ record }: RowBoundaryProps, state: RowBoundaryState) {
    return record === state.record ? null : { record, hasError: false };
  }

  static getDerivedStateFromError() {
    return { hasError: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    logger.error('Rendering a row failed', { error: String(error), componentStack });
  }

  /** The failure stays on the screen until what is tried again has loaded. */
  readonly #retry = () => startTransition(() => this.setState({ hasError: false }));

  override render() {
    const { fallback = <FailedRow />, children } = this.props;
    if (!this.state.hasError) return children;
    return typeof fallback === 'function' ? fallback(this.#retry) : fallback;
  }
}

function FailedRow() {
  const { errors } = useI18n();
  return <p className="text-muted grid h-full place-items-center py-2 text-xs">{errors.row_failed}</p>;
}
