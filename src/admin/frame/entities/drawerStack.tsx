import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import type { IdentifiedEntityRef } from './refs.ts';

export interface AdminDrawerStackEntry extends IdentifiedEntityRef {
  label?: string;
}

/** Bottom first. */
type Stack = readonly AdminDrawerStackEntry[];

interface StackActions {
  push: (entry: AdminDrawerStackEntry) => void;
  pop: () => void;
  /** Keeps the entries up to this index; a negative one keeps none. */
  popTo: (index: number) => void;
  reset: () => void;
  setLabel: (index: number, label: string) => void;
}

/** An action that changes nothing hands back the same stack, so nothing renders for it. */
function stackActions(update: (change: (stack: Stack) => Stack) => void): StackActions {
  const keep = (stack: Stack, count: number) => (count < stack.length ? stack.slice(0, Math.max(count, 0)) : stack);
  return {
    push: (entry) =>
      update((stack) => {
        const top = stack.at(-1);
        return top?.kind === entry.kind && top.id === entry.id ? stack : [...stack, entry];
      }),
    pop: () => update((stack) => keep(stack, Math.max(stack.length - 1, 0))),
    popTo: (index) => update((stack) => keep(stack, index + 1)),
    reset: () => update((stack) => keep(stack, 0)),
    setLabel: (index, label) =>
      update((stack) => {
        const entry = stack[index];
        return !entry || entry.label === label ? stack : stack.with(index, { ...entry, label });
      }),
  };
}

const AdminDrawerStackContext = createContext<Stack>([]);
const ActionsContext = createContext<StackActions | null>(null);

export function AdminDrawerStackProvider({ children }: { children: ReactNode }) {
  const [stack, setStack] = useState<Stack>([]);
  const actions = useMemo(() => stackActions(setStack), []);
  return (
    <ActionsContext value={actions}>
      <AdminDrawerStackContext value={stack}>{children}</AdminDrawerStackContext>
    </ActionsContext>
  );
}

/** For a list that opens the drawer: it doesn't render again when the stack changes. */
export function useAdminDrawerActions(): StackActions {
  const actions = use(ActionsContext);
  if (!actions) throw new Error('useAdminDrawerStack must be used within AdminDrawerStackProvider');
  return actions;
}

export function useAdminDrawerStack(): StackActions & { stack: Stack } {
  const actions = useAdminDrawerActions();
  const stack = use(AdminDrawerStackContext);
  return useMemo(() => ({ stack, ...actions }), [stack, actions]);
}

/** Names an entry in the breadcrumb once its record is there. */
export function useAdminDrawerLabel(name: string | null | undefined, index: number): void {
  const { setLabel } = useAdminDrawerActions();
  useEffect(() => {
    if (name) setLabel(index, name);
  }, [name, index, setLabel]);
}
