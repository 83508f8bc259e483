import { expect, test } from 'vitest';
import { actionsFor } from './eventActions.ts';
import { BUILTIN_RISK_SCAN_PRESETS, scanDraftFromPreset, scanProgressPercent, scanRequestOf } from './scanDraft.ts';

test('a scan sends either its window or its ratio', () => {
  const draft = scanDraftFromPreset(BUILTIN_RISK_SCAN_PRESETS[0]);
  const { startAt, ...rest } = scanRequestOf(draft);
  expect((Date.now() - Date.parse(startAt ?? '')) / 3_600_000).toBeCloseTo(24, 1);
  expect(rest).toMatchObject({ endAt: null, sampleRatio: null });
  const sample = scanRequestOf({ ...draft, mode: 'sample_ratio', sampleRatioPercent: 0.2 });
  expect(sample).toMatchObject({ startAt: null, sampleRatio: 0.01 });
});

test.each([
  ['queued', 0, 0, 0],
  ['completed', 0, 0, 100],
  ['running', 1, 3, 33],
  ['running', 5, 3, 100],
])('a %s job at %i of %i shows %i%%', (status, scannedTargets, totalTargets, percent) => {
  expect(scanProgressPercent({ status, scannedTargets, totalTargets })).toBe(percent);
});

test.each([
  ['file', 'user', null, ['disable_file']],
  ['feed_post', 'agent', 'a', ['suspend_character']],
  ['message', 'user', 'u', ['hide_message', 'suspend_user', 'suspend_conversation', 'suspend_character']],
])('an event of a %s by an actor of type %s offers its own actions', (sourceType, actorType, actorId, own) => {
  const possible = actionsFor({ sourceType, actorType, actorId }).filter(({ isPossible }) => isPossible);
  expect(possible.map(({ action }) => action).toSorted()).toEqual(
    ['apply_notice', 'mark_resolved', 'ignore', ...own].toSorted(),
  );
});
