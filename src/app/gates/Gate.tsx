import type { ReactNode } from 'react';
import { Navigate } from 'react-router';
import { LoadingView } from '../LoadingView.tsx';
import type { Decision } from './decisions.ts';

interface GateProps {
  decision: Decision;
  testId?: string;
  children?: ReactNode;
}

/** Draws what a gate has decided. */
export function Gate({ decision, testId, children }: GateProps) {
  if (decision === 'pass') return children;
  if (decision === 'wait') return <LoadingView text="Loading..." testId={testId} />;
  return <Navigate to={decision.to} replace />;
}
