import type { ReactNode } from 'react';

interface LandingFooterProps {
  tagline: string;
  year?: number;
  links?: readonly { label: string; href: string }[];
  /** In place of everything else. */
  children?: ReactNode;
}

export const LandingFooter = ({ tagline, year = 2026, links = [], children }: LandingFooterProps) => (
  <footer
    data-testid="lp-footer"
    className="text-2sm text-muted mx-auto flex w-full max-w-275 flex-wrap items-center justify-between gap-x-6 gap-y-2 border-t py-6"
  >
    {children ?? (
      <>
        <p>{tagline}</p>
        {links.map(({ label, href }) => (
          <a key={href} href={href} className="hover:text-foreground">
            {label}
          </a>
        ))}
        <p>© {year} Vesk</p>
      </>
    )}
  </footer>
);
