import { expect, it } from 'vitest';
import { mixRecommended } from './recommendedMix.ts';

const items = (ids: string) => ids.match(/\S+/g)?.map((id) => ({ id })) ?? [];
const cards = items('agent-a agent-b agent-c group-d group-e');

it.each([
  ['', 'group-e group-d agent-b agent-c agent-a'],
  ['1 2', '1 2 group-e group-d agent-b agent-c agent-a'],
  ['1 2 3 4 5 6 7', '1 2 3 group-e 4 5 6 group-d 7 agent-b agent-c agent-a'],
])('the posts "%s" and the cards have one order for one key', (posts, mix) => {
  expect(mixRecommended(items(posts), cards, 'k')).toEqual(items(mix));
});

it('posts go on when the cards have run out', () => {
  expect(mixRecommended(items('1 2 3 4 5 6 7'), items('a'), 'k')).toEqual(items('1 2 3 a 4 5 6 7'));
});
