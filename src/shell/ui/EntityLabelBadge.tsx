import { mergeClassNames } from '#core/lib/classNames.ts';

interface EntityLabelBadgeProps {
  label: string;
  className?: string;
  testId?: string;
}

/** Says beside a name what or whose somebody is. */
export const EntityLabelBadge = ({ label, className, testId }: EntityLabelBadgeProps) => (
  <span
    data-testid={testId}
    className={mergeClassNames('bg-raised text-2xs text-muted shrink-0 rounded-sm px-1.5 py-0.5', className)}
  >
    {label}
  </span>
);
