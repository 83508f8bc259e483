import type { ReactNode } from 'react';
import { mergeClassNames } from '#core/lib/classNames.ts';

interface AdminStatCardProps {
  title: ReactNode;
  value: ReactNode;
  testId?: string;
}

export const AdminStatCard = ({ title, value, testId }: AdminStatCardProps) => (
  <div data-testid={testId} className="@container flex min-w-0 flex-col gap-1 rounded-lg border px-4 py-3">
    <span className="text-muted text-xs wrap-anywhere">{title}</span>
    {/* A number on two lines would read as two numbers. */}
    <span className="text-lg font-semibold wrap-normal break-keep tabular-nums @[12rem]:text-2xl">{value}</span>
  </div>
);

/** As many cards side by side as there is room for. */
export const AdminStatGrid = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClassNames('grid grid-cols-[repeat(auto-fit,minmax(8rem,1fr))] gap-3', className)}>
    {children}
  </div>
);
