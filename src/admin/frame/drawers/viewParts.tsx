import { ExternalLink } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { mergeClassNames } from '#core/lib/classNames.ts';
import { GrowingRows } from '#shell/ui/GrowingRows.tsx';
import { formatAdminDateTime, formatAdminRelativeTime } from '../formats.ts';
import { AdminButton } from '../widgets/AdminButton.tsx';

export const DrawerView = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-col gap-4">{children}</div>
);

interface DrawerHeaderProps {
  avatar: ReactNode;
  name: string;
  badge: ReactNode;
  sub: string | null;
  href: string | null;
  linkLabel?: string;
}

export const DrawerHeader = ({ avatar, name, badge, sub, href, linkLabel = '打开完整详情页' }: DrawerHeaderProps) => (
  <div className="flex items-center gap-3">
    {avatar}
    <div className="min-w-0 flex-1">
      <div className="flex items-center gap-2">
        <h3 className="truncate text-base font-semibold">{name}</h3>
        {badge}
      </div>
      <p className="text-muted truncate">{sub}</p>
    </div>
    {href && (
      <AdminButton asChild variant="ghost" size="xs">
        <Link to={href} title={linkLabel} aria-label={linkLabel}>
          <ExternalLink />
        </Link>
      </AdminButton>
    )}
  </div>
);

/** How long ago, and beneath it when. */
export const timeFact = (time: string | null): ReactNode =>
  time && (
    <>
      {formatAdminRelativeTime(time)}
      <span className="text-2xs text-muted block">{formatAdminDateTime(time)}</span>
    </>
  );

interface AdminDrawerSectionProps {
  title: string;
  count?: number;
  scroll?: boolean;
  children: ReactNode;
}

export const AdminDrawerSection = ({ title, count, scroll = true, children }: AdminDrawerSectionProps) => (
  <section className="overflow-hidden rounded-lg border">
    <h4 className="bg-foreground/4 flex min-h-9 items-center gap-1 border-b px-3 text-xs font-medium">
      {title} {count !== undefined && <span className="text-muted font-normal tabular-nums">({count})</span>}
    </h4>
    <div className={mergeClassNames('p-1', scroll && 'max-h-55 overflow-y-auto')}>{children}</div>
  </section>
);

export const AdminDrawerEmptyText = ({ children }: { children: ReactNode }) => (
  <p className="text-muted py-3 text-center">{children}</p>
);

interface ChipSectionProps {
  title: string;
  emptyText: string;
  children: readonly ReactNode[];
}

/** A counted list of chips. */
export const ChipSection = ({ title, emptyText, children: chips }: ChipSectionProps) => (
  <AdminDrawerSection title={title} count={chips.length}>
    {chips.length > 0 ? (
      <GrowingRows items={chips}>{(chip) => chip}</GrowingRows>
    ) : (
      <AdminDrawerEmptyText>{emptyText}</AdminDrawerEmptyText>
    )}
  </AdminDrawerSection>
);
