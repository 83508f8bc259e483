import { createPath, NavigationType, parsePath, type Location } from 'react-router';
import { expect, it } from 'vitest';
import { advanceLayers, firstLayers, type Layer } from './pageLayers.ts';

const { Push: push, Replace: replace, Pop: pop } = NavigationType;

let key = 0;
const at = (path: string): Location => ({
  pathname: '',
  search: '',
  hash: '',
  state: null,
  key: `${key++}`,
  mask: undefined,
  ...parsePath(path),
});
const path = ({ location }: Layer) => createPath(location);

type Step = [action: NavigationType, path: string];

/** The pages from the bottom to the top, and in brackets the one that is seen to leave. */
function walk(first: string, steps: Step[], isSwiped = false): string {
  const last = steps.length - 1;
  const { under, top, leaving } = steps.reduce(
    (layers, [action, to], i) => advanceLayers(layers, at(to), action, isSwiped && i === last),
    firstLayers(at(first)),
  );
  return [...under, top].map(path).join(' > ') + (leaving ? ` (${path(leaving)})` : '');
}

const chat: Step = [push, '/messages/a'];

it.each<[what: string, first: string, steps: Step[], layers: string]>([
  ['a page opened from a tab lies over it', '/feed', [[push, '/moments']], '/feed > /moments'],
  [
    'back to a tab shows it at once',
    '/feed',
    [
      [push, '/moments'],
      [pop, '/feed'],
    ],
    '/feed',
  ],
  [
    'a page from below is seen to sink, over a tab too',
    '/feed',
    [
      [push, '/create-character-workspace/quick'],
      [pop, '/feed'],
    ],
    '/feed (/create-character-workspace/quick)',
  ],
  [
    'back between pages slides the upper one out',
    '/messages',
    [chat, [push, '/p/user/b'], [pop, '/messages/a']],
    '/messages > /messages/a (/p/user/b)',
  ],
  [
    'a push that redirects at once leaves one layer',
    '/messages',
    [
      [push, '/agents/a'],
      [replace, '/p/character/a'],
    ],
    '/messages > /p/character/a',
  ],
  ['the same place pushed again adds nothing', '/messages', [chat, chat], '/messages > /messages/a'],
  [
    'back to a page that was never rendered shows it alone',
    '/settings/theme',
    [[pop, '/settings?from=mail']],
    '/settings?from=mail',
  ],
  ['a tab opened from above drops what lay there', '/messages', [chat, [push, '/feed']], '/feed'],
])('%s', (_what, first, steps, layers) => expect(walk(first, steps)).toBe(layers));

it('lets a page that is being swiped away finish, over a tab too', () =>
  expect(
    walk(
      '/feed',
      [
        [push, '/moments'],
        [pop, '/feed'],
      ],
      true,
    ),
  ).toBe('/feed (/moments)'));
