import type { AdminEntityKind } from './kinds.ts';
import { getAdminEntityCollectionHref } from './refs.ts';
import { ADMIN_ENTITY_RELATIONS, type RelationRow } from './relationRows.ts';

export type AdminRelationId = keyof typeof ADMIN_ENTITY_RELATIONS;

/** Leads from one entity to a filtered list of related ones. */
export type AdminEntityRelation = RelationRow & { id: AdminRelationId };

export const isAdminRelationId = (id: string): id is AdminRelationId => Object.hasOwn(ADMIN_ENTITY_RELATIONS, id);

export const getAdminRelation = (id: AdminRelationId): AdminEntityRelation => ({ id, ...ADMIN_ENTITY_RELATIONS[id] });

export const getAdminRelationsForKind = (kind: AdminEntityKind): AdminEntityRelation[] =>
  Object.keys(ADMIN_ENTITY_RELATIONS)
    .filter(isAdminRelationId)
    .map(getAdminRelation)
    .filter(({ sourceKind }) => sourceKind === kind);

export function getAdminRelationHref(id: AdminRelationId, sourceId: string): string | null {
  const relation = getAdminRelation(id);
  if ('getHref' in relation) return relation.getHref(sourceId, id);
  return getAdminEntityCollectionHref(relation.targetKind, {
    ...relation.collectionParams(sourceId),
    relation: id,
    sourceKind: relation.sourceKind,
    sourceId,
  });
}

/** By group label, in the order of each group's first member. */
export function groupAdminRelations(relations: readonly AdminEntityRelation[]): Map<string, AdminEntityRelation[]> {
  const groups = new Map<string, AdminEntityRelation[]>();
  for (const relation of relations) groups.set(relation.group, [...(groups.get(relation.group) ?? []), relation]);
  return groups;
}
