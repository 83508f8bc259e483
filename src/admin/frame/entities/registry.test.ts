import { expect, test } from 'vitest';
import { getAdminConversationHref, withQueryParams } from './hrefs.ts';
import { ADMIN_ENTITY_KINDS } from './kinds.ts';
import { type AdminEntityRef, formatAdminEntityRef, getAdminEntityHref, parseAdminEntityRef } from './refs.ts';
import { getAdminRelationHref, isAdminRelationId } from './relations.ts';

test('a reference of every kind reads back, with the colons of its id', () => {
  for (const { kind } of ADMIN_ENTITY_KINDS) {
    expect(parseAdminEntityRef(formatAdminEntityRef({ kind, id: 'a:b' }))).toEqual({ kind, id: 'a:b' });
  }
});

test.each([':42', 'user:', 'user', 'nosuchkind:1', 'constructor:1', '__proto__:1'])('%s is no reference', (text) => {
  expect(parseAdminEntityRef(text)).toBeNull();
});

test.each<[AdminEntityRef, string | null]>([
  [{ kind: 'world', id: '1' }, null],
  [{ kind: 'world' }, null],
  [{ kind: 'user' }, '/admin/users'],
  [{ kind: 'user', id: '../a b' }, '/admin/users/..%2Fa%20b'],
  [{ kind: 'characterAgent', id: '7' }, '/admin/character-agents/7'],
  [{ kind: 'sticker', id: 'a b:c' }, '/admin/stickers?tab=stickers&stickerId=a+b%3Ac'],
  [{ kind: 'smtpConfig', id: '1' }, '/admin/smtp-config'],
  [{ kind: 'conversation', id: 'c' }, '/admin/users/_/conversations/c/messages'],
  [{ kind: 'characterCardVersion', id: 'a/b' }, '/admin/characters/a/card-versions/b'],
  [{ kind: 'characterCardVersion', id: 'a/' }, '/admin/characters?cardVersionId=a%2F'],
  [{ kind: 'modelRoutingScene', id: 'chat/primary' }, '/admin/routing/chat?executionTargetKey=primary'],
  [{ kind: 'modelRoutingScene', id: 'a/b/c' }, '/admin/routing/a%2Fb%2Fc'],
])('%j leads to %s', (entity, href) => {
  expect(getAdminEntityHref(entity)).toBe(href);
});

test('a link leaves out empty parameters, but not 0 and false', () => {
  expect(withQueryParams('/a', { b: '', c: null, d: 0, e: false })).toBe('/a?d=0&e=false');
  expect(getAdminConversationHref('c', 'u', { traceId: 't' })).toBe('/admin/users/u/conversations/c/messages?trace=t');
});

test('a relation names its source only on the list page of its target kind', () => {
  expect(getAdminRelationHref('user.roles.orphanAgents', '7')).toBe(
    '/admin/characters?ownerUserId=7&sourceTemplate=none&relation=user.roles.orphanAgents&sourceKind=user&sourceId=7',
  );
  expect(getAdminRelationHref('user.roles.groupReachableAgents', '7')).toBe(
    '/admin/takeover?userId=7&sessionKind=group&relation=user.roles.groupReachableAgents',
  );
  expect(isAdminRelationId('toString')).toBe(false);
});
