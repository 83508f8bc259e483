import { ExternalLink, List } from 'lucide-react';
import { Link } from 'react-router';
import { ADMIN_ENTITY_DOMAIN_LABELS, type AdminEntityKind, getAdminEntityKind } from '../entities/kinds.ts';
import {
  formatAdminEntityRef,
  getAdminEntityCollectionHref,
  getAdminEntityHref,
  type IdentifiedEntityRef,
} from '../entities/refs.ts';
import { AdminBadge } from '../widgets/AdminBadge.tsx';
import { AdminButton } from '../widgets/AdminButton.tsx';

// What the registry knows about any entity, for the surface and for the drill-down drawer.

const ROUTE_STATE_LABELS = { detail: '详情路由', collection: '集合路由', unrouted: '未路由' };

export function EntityBadges({ kind }: { kind: AdminEntityKind }) {
  const { domain, routeState } = getAdminEntityKind(kind);
  return (
    <div className="flex flex-wrap gap-1.5">
      <AdminBadge>{ADMIN_ENTITY_DOMAIN_LABELS[domain]}</AdminBadge>
      <AdminBadge variant={routeState === 'unrouted' ? 'warning' : 'accent'}>
        {ROUTE_STATE_LABELS[routeState]}
      </AdminBadge>
    </div>
  );
}

export const EntityReference = ({ entity }: { entity: IdentifiedEntityRef }) => (
  <div className="bg-page rounded-lg border px-3 py-2">
    <p className="text-2xs text-muted">稳定引用</p>
    <code className="font-mono wrap-anywhere select-all">{formatAdminEntityRef(entity)}</code>
  </div>
);

export function EntityLinks({ entity }: { entity: IdentifiedEntityRef }) {
  const href = getAdminEntityHref(entity);
  const collectionHref = getAdminEntityCollectionHref(entity.kind);
  return (
    <div className="flex flex-wrap gap-2 empty:hidden">
      {href && (
        <AdminButton asChild variant="secondary">
          <Link to={href}>
            <ExternalLink />
            打开完整详情
          </Link>
        </AdminButton>
      )}
      {collectionHref && (
        <AdminButton asChild variant="ghost">
          <Link to={collectionHref}>
            <List />
            打开集合
          </Link>
        </AdminButton>
      )}
    </div>
  );
}
