import { Outlet, useLocation } from 'react-router';
import { isSalonEntryFlow } from '#conversations/createCharacterFlow.ts';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import { decideOnboarding } from './decisions.ts';
import { DraftCommitter } from './DraftCommitter.tsx';
import { Gate } from './Gate.tsx';
import { useGateDecision } from './gateDecision.ts';

/** Sends a signed-in user through the onboarding as long as the backend asks for it. */
export const OnboardingGate = () => (
  <DraftCommitter>
    <DecisionGate />
  </DraftCommitter>
);

function DecisionGate() {
  const { pathname, state } = useLocation() as { pathname: string; state: unknown };
  const { decision, query } = useGateDecision();
  if (decision) {
    return (
      <Gate decision={decideOnboarding(decision, pathname, isSalonEntryFlow(state))}>
        <Outlet />
      </Gate>
    );
  }
  if (query.errorUpdateCount === 0) return <Gate decision="wait" />;
  return (
    <div className="grid h-dvh place-items-center p-6">
      <ErrorCard onRetry={() => void query.refetch()} />
    </div>
  );
}
