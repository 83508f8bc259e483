import { expect, it } from 'vitest';
import { resolveRouteMeta } from '#shell/navigation/routeRegistry.ts';
import { mainPages } from './routes.tsx';

const withHeaderOfTheirOwn = [
  '/chat/trial/:agentId',
  '/chat/:conversationId/background',
  '/templates',
  '/create-local-character',
  '/settings/account-security',
  '/settings/proactive',
  '/settings/channels',
  '/settings/chat-background',
];
const redirects = ['/profile/theme', '*'];

it('gives every page a title and a way back on a desktop', () => {
  const known = [...withHeaderOfTheirOwn, ...redirects];
  const forgotten = Object.keys(mainPages).filter(
    (path) => resolveRouteMeta(path.replace(':kind', 'user')).id === 'unknown' && !known.includes(path),
  );
  expect(forgotten, 'They need a row in routeRows.ts, or `showDesktopHeader` and a place in the list above').toEqual(
    [],
  );
});
