import { afterEach, expect, test, vi } from 'vitest';

const lake = { name: 'Lake', bio: 'calm', note: '' };

/** Each import has a memory of its own, as a tab has. */
async function openTab() {
  vi.resetModules();
  const { readEdits, removeEdits, storeEdits } = await import('./storedEdits.ts');
  return {
    read: () => readEdits('lake', lake).edits,
    store: (edits: Partial<typeof lake>) => storeEdits('lake', { edits, base: { name: 'Lake' }, sent: {} }),
    remove: () => removeEdits('lake'),
  };
}

afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

test('two tabs with the same form keep what the other has typed', async () => {
  const [one, other] = [await openTab(), await openTab()];
  const stored = async () => (await openTab()).read();
  one.store({ name: 'Pond', bio: 'deep' });
  other.store({ name: 'Sea', note: 'salt' });
  one.store({ name: 'Pond', bio: 'deeper' });
  expect(await stored()).toEqual({ name: 'Sea', bio: 'deeper', note: 'salt' });
  one.remove();
  expect(await stored()).toEqual({ name: 'Sea', note: 'salt' });
  one.store({ name: 'Pond' });
  other.remove();
  expect(await stored()).toEqual({ name: 'Pond' });
});

test('what another tab has saved or dropped stays gone until something else is typed', async () => {
  const one = await openTab();
  one.store({ name: 'Pond' });
  const other = await openTab();
  other.read();
  other.remove();
  one.store({ name: 'Pond' });
  expect((await openTab()).read()).toEqual({});
  one.store({ name: 'Pond at night' });
  expect((await openTab()).read()).toEqual({ name: 'Pond at night' });
});

test('edits that nobody comes back to are forgotten', async () => {
  (await openTab()).store({ name: 'Pond' });
  vi.useFakeTimers({ now: Date.now() + 31 * 24 * 60 * 60 * 1000 });
  await openTab();
  expect(JSON.stringify(localStorage)).not.toContain('Pond');
});

test('only what can be read back is stored, and only what fits the field is taken', async () => {
  const file = new File([], 'lake.png') as unknown as string;
  (await openTab()).store({ name: 3 as unknown as string, bio: file, note: 'salt' });
  expect((await openTab()).read()).toEqual({ note: 'salt' });
});
