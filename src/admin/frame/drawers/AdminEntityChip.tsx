import { ChevronRight } from 'lucide-react';
import { useAdminDrawerActions } from '../entities/drawerStack.tsx';
import type { AdminEntityKind } from '../entities/kinds.ts';
import { InitialAvatar } from './InitialAvatar.tsx';

interface AdminEntityChipProps {
  kind: AdminEntityKind;
  id?: string | null;
  name: string;
  avatarUrl?: string | null;
  sub?: string;
  disabled?: boolean;
}

const ROW = 'flex min-h-12 w-full items-center gap-2.5 rounded-md px-2 py-1 text-left';

/** A related entity; a click goes one level deeper. */
export function AdminEntityChip({ kind, id, name, avatarUrl, sub, disabled }: AdminEntityChipProps) {
  const { push } = useAdminDrawerActions();
  const content = (
    <>
      <InitialAvatar src={avatarUrl} name={name} className="size-7" />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{name}</span>
        {sub && <span className="text-2xs text-muted block truncate">{sub}</span>}
      </span>
    </>
  );
  if (!id || disabled) return <div className={ROW}>{content}</div>;
  return (
    <button
      type="button"
      data-testid={`admin-entity-chip-${kind}`}
      onClick={() => push({ kind, id, label: name })}
      className={`${ROW} hover:bg-raised -outline-offset-2`}
    >
      {content}
      <ChevronRight className="text-faint size-4 shrink-0" />
    </button>
  );
}
