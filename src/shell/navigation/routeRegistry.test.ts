import { expect, it } from 'vitest';
import { resolveRouteMeta } from './routeRegistry.ts';

it.each([
  ['/messages', 'messages', 'primary'],
  ['/messages/abc', 'private-chat', 'stack'],
  ['/chat/group/abc/members', 'group-members', 'stack'],
  ['/characters/abc/edit-workspace/quick', 'character-edit-workspace', 'stack'],
  ['/create-character-workspace/quick', 'create-character-workspace-mode', 'modal'],
  ['/administrator', 'admin', 'admin'],
  ['/p/group/abc', 'unknown', 'stack'],
  ['/settings/proactive', 'unknown', 'stack'],
])('%s is %s', (path, id, kind) => expect(resolveRouteMeta(path)).toMatchObject({ id, kind }));
