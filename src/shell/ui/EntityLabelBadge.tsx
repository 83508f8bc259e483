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
    className={mergeClassNames('shrink-0 rounded-sm bg-raised px-1.5 py-0.5 text-2xs text-muted', className)}
  >
    {label}
  </span>
);
