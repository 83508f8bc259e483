import type { ReactNode } from 'react';
import { Outlet, useLocation } from 'react-router';
import { useStore } from 'zustand';
import { isSalonEntryFlow } from '#conversations/createCharacterFlow.ts';
import { isNativePlatform } from '#core/platform/runtime.ts';
import { useSessionAccess } from '#core/session/access.ts';
import { IdentityStore } from '#core/session/identityStore.ts';
import { useIsStaff } from '#shell/staff.ts';
import { ErrorCard } from '#shell/ui/ErrorCard.tsx';
import {
  decideAdmin,
  decideEntry,
  decideHome,
  decideIdentity,
  decideOnboarding,
  decidePlatform,
  type Visitor,
} from './decisions.ts';
import { DraftCommitter } from './DraftCommitter.tsx';
import { Gate } from './Gate.tsx';
import { useGateDecision } from './gateDecision.ts';

function useVisitor(): Visitor {
  const kind = useStore(IdentityStore, (s) => s.identity.kind);
  const { _hasHydrated: isKnown, canAccessAuthenticatedRoutes: hasAccess } = useSessionAccess();
  return { isKnown, kind, hasAccess };
}

/** The shells start at the sign-in page; a browser shows the fallback. */
export const PlatformGate = ({ fallback }: { fallback: ReactNode }) => (
  <Gate decision={decidePlatform(useVisitor(), isNativePlatform())} testId="platform-gate-loading">
    {fallback}
  </Gate>
);

export const HomeRedirect = () => <Gate decision={decideHome(useVisitor())} />;

/** Where a visitor without an identity lands, on the way to the sign-in page. */
export function EntryGate() {
  const next = new URLSearchParams(useLocation().search).get('next');
  return <Gate decision={decideEntry(useVisitor(), next, window.location.origin)} testId="entry-gate-loading" />;
}

/** Lets signed-in users in. */
export const IdentityGate = () => (
  <Gate decision={decideIdentity(useVisitor())} testId="identity-gate-loading">
    <DraftCommitter>
      <Outlet />
    </DraftCommitter>
  </Gate>
);

/** Sends a signed-in user through the onboarding as long as the backend asks for it. */
export function OnboardingGate() {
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

export const AdminRouteGuard = ({ children }: { children: ReactNode }) => (
  <Gate decision={decideAdmin(useVisitor(), useIsStaff())}>{children}</Gate>
);
