import type { ReactNode } from 'react';
import { InitialAvatar } from '#admin/frame/drawers/InitialAvatar.tsx';

interface IdentityPanelProps {
  name: string;
  avatarUrl: string | null;
  badge?: ReactNode;
  /** The lines beneath the name. */
  children: ReactNode;
}

export const IdentityPanel = ({ name, avatarUrl, badge, children }: IdentityPanelProps) => (
  <section className="flex items-center gap-4 rounded-lg border p-4">
    <InitialAvatar src={avatarUrl} name={name} className="size-16 rounded-xl text-xl" />
    <div className="text-muted min-w-0 space-y-0.5 text-xs wrap-anywhere">
      <h2 className="text-foreground text-base">
        {name} {badge}
      </h2>
      {children}
    </div>
  </section>
);
