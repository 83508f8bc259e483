import type { ReactNode } from 'react';
import { NetworkStatusBanner } from '#shell/layout/NetworkStatusBanner.tsx';
import { EntryBackground } from '../EntryBackground.tsx';

/** A page of the onboarding fills the screen; what is long scrolls inside it. */
export const OnboardingFrame = ({ children }: { children: ReactNode }) => (
  <EntryBackground className="h-full px-0 pb-0 has-data-[testid=offline-banner]:pt-[calc(var(--safe-top)+24px)]">
    <div className="fixed inset-x-0 top-0 z-10">
      <NetworkStatusBanner />
    </div>
    {children}
  </EntryBackground>
);
