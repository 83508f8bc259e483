import { ArrowRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#shell/ui/Button.tsx';

interface Action {
  label: string;
  onClick: () => void;
}

interface LandingHeroProps {
  status?: { label: string; hint?: string };
  title: ReactNode;
  /** The emphasised end of the title. */
  highlight: string;
  desc?: string;
  primary: Action;
  secondary?: Action;
  /** @reserved */
  belowSlot?: ReactNode;
}

/** What a landing page is about, and the way in. */
export const LandingHero = ({ status, title, highlight, desc, primary, secondary, belowSlot }: LandingHeroProps) => (
  <section
    data-testid="lp-hero-section"
    className="m-auto flex w-full max-w-275 flex-col items-center py-16 text-center"
  >
    {status && (
      <p className="bg-surface text-2sm flex items-center gap-2 rounded-full border px-3.5 py-1.5">
        <span aria-hidden="true" className="bg-success size-2 rounded-full" />
        <span className="font-medium">{status.label}</span>
        {status.hint && <span className="text-muted">{status.hint}</span>}
      </p>
    )}
    <h1 className="mt-7 text-4xl leading-tight md:text-6xl md:leading-tight">
      {title}
      <span className="text-accent">{highlight}</span>
    </h1>
    {desc && <p className="text-muted mt-5 max-w-140 text-base text-balance md:text-lg">{desc}</p>}
    <div className="mt-9 flex flex-wrap justify-center gap-3">
      <Button size="lg" onClick={primary.onClick}>
        {primary.label}
        <ArrowRight size={20} />
      </Button>
      {secondary && (
        <Button variant="outline" size="lg" onClick={secondary.onClick}>
          {secondary.label}
        </Button>
      )}
    </div>
    {belowSlot}
  </section>
);
