import type { Query } from '#core/lib/path.ts';
import { withQueryParams } from './hrefs.ts';
import { ADMIN_ENTITY_KIND_BY_PREFIX, type AdminEntityKind, getAdminEntityKind } from './kinds.ts';

/** One entity or, without an id, a kind as a whole. */
export interface AdminEntityRef {
  kind: AdminEntityKind;
  id?: string | null;
}

export interface IdentifiedEntityRef extends AdminEntityRef {
  id: string;
}

export function getAdminEntityCollectionHref(kind: AdminEntityKind, params?: Query): string | null {
  const { collectionPath } = getAdminEntityKind(kind);
  return collectionPath ? withQueryParams(collectionPath, params) : null;
}

export function getAdminEntityHref({ kind, id }: AdminEntityRef): string | null {
  if (!id) return getAdminEntityCollectionHref(kind);
  return getAdminEntityKind(kind).getHref?.(id) ?? null;
}

export const formatAdminEntityRef = ({ kind, id }: IdentifiedEntityRef): string =>
  `${getAdminEntityKind(kind).refPrefix}:${id}`;

/** Reads "<prefix>:<id>"; the id may hold colons of its own. */
export function parseAdminEntityRef(reference: string): IdentifiedEntityRef | null {
  const [prefix = '', ...idParts] = reference.split(':');
  const kind = ADMIN_ENTITY_KIND_BY_PREFIX.get(prefix);
  const id = idParts.join(':');
  return kind && id ? { kind, id } : null;
}

export function formatAdminEntityLabel({ kind, id }: AdminEntityRef, label?: string | null): string {
  const { singularName } = getAdminEntityKind(kind);
  return label || (id ? `${singularName} ${id}` : singularName);
}
