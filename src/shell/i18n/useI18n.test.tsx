import { act } from 'react';
import { expect, it } from 'vitest';
import { render } from '#core/testing/render.ts';
import { LocaleStore } from './localeStore.ts';
import { laterSections } from './texts/laterSections.ts';
import type { Section } from './texts/rows.ts';
import { userSections } from './texts/userSections.ts';
import { loadAdminTexts, useI18n } from './useI18n.ts';

function Sample() {
  const t = useI18n();
  return [t.chat.quota_remaining(3), t.admin.title, t.admin.role_label?.('ADMIN')].join(' | ');
}

it('shows the other language, and the texts of the console once it is open', async () => {
  const page = await render(<Sample />);
  expect(page.textContent).toBe('3 rounds remaining · Sign in for unlimited chats | Admin Panel | ');

  await act(loadAdminTexts);
  expect(page.textContent).toMatch(/Admin Panel \| Admin$/);

  act(() => LocaleStore.getState().setLocale('fr'));
  expect(page.textContent).toBe('还能聊 3 轮 · 登录后无限畅聊 | 管理后台 | 管理员');
});

/** What a reader can rely on in either language. */
const kind = (value: unknown) =>
  typeof value === 'function'
    ? `formatter of ${value.length}`
    : Array.isArray(value)
      ? `${value.length} texts`
      : 'text';

function* differences(section: Section, path: string): Generator<string> {
  for (const [key, row] of Object.entries(section)) {
    if (!Array.isArray(row)) yield* differences(row as Section, `${path}.${key}`);
    else if (row.length === 2 && kind(row[0]) !== kind(row[1])) yield `${path}.${key}`;
  }
}

it('has values of one kind in both languages', () => {
  expect([...differences(userSections, 'user'), ...differences(laterSections, 'later')]).toEqual([]);
});
