import type { ReactNode } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { mergeClassNames } from '#core/lib/classNames.ts';
import type { DebugContext } from './debugContext.ts';

export const Hint = ({ className, children }: { className?: string; children: ReactNode }) => (
  <p className={mergeClassNames('text-muted', className)}>{children}</p>
);

export const LoadFailure = ({ error, className }: { error: Error | null; className?: string }) =>
  error && (
    <p role="alert" className={mergeClassNames('text-destructive', className)}>
      加载失败：{reasonOf(error)}
    </p>
  );

export const CallStatusDot = ({ status }: { status: string }) => (
  <span
    className={mergeClassNames(
      'bg-success size-1.5 shrink-0 rounded-full',
      status === 'running' && 'bg-warning animate-pulse',
      status === 'failed' && 'bg-destructive',
    )}
  />
);

export const FoldMark = ({ isOpen }: { isOpen: boolean }) => (
  <span aria-hidden="true" className="text-muted w-3 shrink-0 text-center text-sm">
    {isOpen ? '−' : '+'}
  </span>
);

export type DebugScope = 'global' | 'context';

interface ScopeBarProps {
  scope: DebugScope;
  onChange: (scope: DebugScope) => void;
  context: DebugContext;
  testIdStart: string;
  counter: string;
}

export const ScopeBar = ({ scope, onChange, context, testIdStart, counter }: ScopeBarProps) => (
  <div className="flex items-center justify-between gap-2">
    <AdminChoiceButtons<DebugScope>
      label="范围"
      value={scope}
      onChange={onChange}
      choices={[
        { value: 'global', label: '全局', testId: `${testIdStart}-global` },
        { value: 'context', label: '当前上下文', testId: `${testIdStart}-context`, disabled: context.kind === 'none' },
      ]}
    />
    <span className="text-2xs text-muted tabular-nums">{counter}</span>
  </div>
);
