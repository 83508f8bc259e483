import { ChevronRight } from 'lucide-react';
import { Fragment, type MouseEvent, type ReactNode, useEffect, useRef } from 'react';
import { type AdminDrawerStackEntry, useAdminDrawerStack } from '../entities/drawerStack.tsx';
import { getAdminEntityKind } from '../entities/kinds.ts';
import { AdminSideDrawer } from '../widgets/AdminSideDrawer.tsx';
import { AdminCharacterAgentDrawerView } from './AdminCharacterAgentDrawerView.tsx';
import { AdminConversationDrawerView } from './AdminConversationDrawerView.tsx';
import { AdminGenericEntityDrawerView } from './AdminGenericEntityDrawerView.tsx';
import { AdminUserDrawerView } from './AdminUserDrawerView.tsx';

/** Shows the top entity of the stack; the deeper ones are only names in the breadcrumb. */
export function AdminDrawerStack() {
  const { stack, pop, popTo, reset } = useAdminDrawerStack();
  const top = stack.at(-1);
  return (
    <AdminSideDrawer
      isOpen={top !== undefined}
      onClose={reset}
      onBack={stack.length > 1 ? pop : undefined}
      title={<AdminDrillDownBreadcrumb stack={stack} onJump={popTo} />}
      width="min(680px, 100%)"
      testId="admin-drawer-stack"
    >
      {top && (
        <Level key={`${top.kind}:${top.id}`} onLeave={reset}>
          <AdminDrawerEntryView entry={top} index={stack.length - 1} />
        </Level>
      )}
    </AdminSideDrawer>
  );
}

/** The router prevents the default of a link that it follows in this tab, and not of one opened in another. */
const followsLink = ({ target, defaultPrevented }: MouseEvent) =>
  defaultPrevented && target instanceof Element && target.closest('a') !== null;

/**
 * Each level starts at its top, and takes over the focus from the button that led there and is gone. A link in it
 * leaves the drawer, which would cover the page that was asked for.
 */
function Level({ onLeave, children }: { onLeave: () => void; children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    element.current?.parentElement?.scrollTo({ top: 0 });
    if (element.current?.closest('[role=dialog]')?.matches(':focus-within')) return;
    element.current?.focus({ preventScroll: true });
  }, []);
  return (
    <div ref={element} tabIndex={-1} onClick={(event) => followsLink(event) && onLeave()} className="outline-none">
      {children}
    </div>
  );
}

function AdminDrawerEntryView({ entry, index }: { entry: AdminDrawerStackEntry; index: number }) {
  switch (entry.kind) {
    case 'user':
      return <AdminUserDrawerView userId={entry.id} drawerIndex={index} />;
    case 'characterAgent':
      return <AdminCharacterAgentDrawerView agentId={entry.id} drawerIndex={index} />;
    case 'conversation':
      return <AdminConversationDrawerView conversationId={entry.id} drawerIndex={index} />;
    default:
      return <AdminGenericEntityDrawerView entry={entry} drawerIndex={index} />;
  }
}

interface BreadcrumbProps {
  stack: readonly AdminDrawerStackEntry[];
  onJump: (index: number) => void;
}

function AdminDrillDownBreadcrumb({ stack, onJump }: BreadcrumbProps) {
  if (stack.length === 0) return null;
  return (
    <nav aria-label="下钻路径" className="flex min-w-0 items-center gap-1">
      {stack.map(({ kind, id, label }, index) => {
        const { singularName } = getAdminEntityKind(kind);
        const isCurrent = index === stack.length - 1;
        return (
          <Fragment key={index}>
            {index > 0 && <ChevronRight className="text-faint size-3.5 shrink-0" />}
            <button
              type="button"
              title={`${singularName} · ${id}`}
              disabled={isCurrent}
              onClick={() => onJump(index)}
              className="enabled:text-muted enabled:hover:text-foreground max-w-35 truncate rounded-sm -outline-offset-2 enabled:font-normal disabled:shrink-0"
            >
              {label || singularName}
            </button>
          </Fragment>
        );
      })}
    </nav>
  );
}
