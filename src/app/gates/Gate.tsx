import type { ReactNode } from 'react';
import { Navigate } from 'react-router';
import { RouteLoadingFallback } from '../RouteLoadingFallback.tsx';
import type { Decision } from './decisions.ts';

interface GateProps {
  decision: Decision;
  testId?: string;
  children?: ReactNode;
}

/** Draws what a gate has decided. */
export function Gate({ decision, testId, children }: GateProps) {
  if (decision === 'pass') return children;
  if (decision === 'wait') return <RouteLoadingFallback text="Loading..." testId={testId} />;
  return <Navigate to={decision.to} replace />;
}
