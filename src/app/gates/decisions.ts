import { parseUrl } from '#core/lib/read.ts';
import type { Identity } from '#core/session/types.ts';
import { paths } from '#shell/navigation/paths.ts';

/** Wait until more is known, go to a path instead, or pass. */
export type Decision = 'wait' | 'pass' | { to: string };

export interface Visitor {
  /** False until the start has settled who this is. */
  isKnown: boolean;
  kind: Identity['kind'];
  /** A user or guest with a token. */
  hasAccess: boolean;
}

export function decidePlatform({ isKnown, hasAccess }: Visitor, isNativePlatform: boolean): Decision {
  if (!isKnown) return 'wait';
  return hasAccess || !isNativePlatform ? 'pass' : { to: paths.login };
}

export function decideHome({ isKnown, kind, hasAccess }: Visitor): Decision {
  if (!isKnown) return 'wait';
  if (!hasAccess) return { to: paths.login };
  return { to: kind === 'guest' ? paths.feed : paths.messages };
}

/** The path when it leads inside this application, read as a browser reads it. */
function internalPath(next: string | null, origin: string): string | null {
  const url = next?.startsWith('/') ? parseUrl(next, origin) : undefined;
  return url?.origin === origin && !url.pathname.startsWith('//') ? url.pathname + url.search + url.hash : null;
}

export function decideEntry({ isKnown, kind }: Visitor, next: string | null, origin: string): Decision {
  if (!isKnown) return 'wait';
  if (kind !== 'none') return { to: internalPath(next, origin) ?? paths.messages };
  return { to: next ? paths.loginThen(next) : paths.login };
}

export function decideIdentity({ isKnown, kind }: Visitor): Decision {
  if (!isKnown) return 'wait';
  if (kind === 'none') return { to: paths.entry };
  return kind === 'guest' ? { to: paths.login } : 'pass';
}

export function decideAdmin({ isKnown, hasAccess }: Visitor, isStaff: boolean): Decision {
  if (!isKnown) return 'wait';
  if (!hasAccess) return { to: paths.login };
  return isStaff ? 'pass' : { to: paths.messages };
}

/** What the backend says about a user's onboarding. */
export interface GateDecision {
  /** "allow_pass", "soft_remind", "force_form"; anything else asks for a first character. */
  action: string;
  stage?: string;
}

export const letsIn = ({ action }: GateDecision): boolean => action === 'allow_pass' || action === 'soft_remind';

export function decideOnboarding(decision: GateDecision, pathname: string, isSalonEntry: boolean): Decision {
  if (!letsIn(decision)) {
    const to = decision.action === 'force_form' ? paths.onboardingForm : paths.onboardingPick;
    return pathname === to ? 'pass' : { to };
  }
  const isOver = decision.stage === 'completed' && pathname.startsWith('/onboarding');
  return isOver && !(isSalonEntry && pathname === paths.onboardingSalon) ? { to: paths.messages } : 'pass';
}
