import { mergeClassNames } from '#core/lib/classNames.ts';

interface OnboardingProgressProps {
  percent: number;
  testIdPrefix: string;
  className?: string;
}

/** How far a new person has come, from the first question to the first characters. */
export const OnboardingProgress = ({ percent, testIdPrefix, className }: OnboardingProgressProps) => (
  <div
    role="progressbar"
    aria-label="进度"
    aria-valuenow={percent}
    data-testid={`${testIdPrefix}-progress-row`}
    className={mergeClassNames('bg-raised h-1.5 overflow-hidden rounded-full', className)}
  >
    <div
      data-testid={`${testIdPrefix}-progress-bar`}
      className="bg-accent h-full rounded-full transition-[width] duration-400"
      style={{ width: `${percent}%` }}
    />
  </div>
);
