export const ProgressBadge = ({ testId, children }: { testId?: string; children: string }) => (
  <span
    data-testid={testId}
    className="bg-raised text-muted text-2xs shrink-0 rounded-sm px-1.5 py-0.5 font-normal tabular-nums"
  >
    {children}
  </span>
);
