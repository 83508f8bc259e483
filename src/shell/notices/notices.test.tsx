import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act } from 'react';
import { Link, MemoryRouter } from 'react-router';
import { beforeEach, expect, it, vi } from 'vitest';
import { AuthStore } from '#core/session/authStore.ts';
import { ToastStore } from '#core/status/toasts.ts';
import { render } from '#core/testing/render.ts';
import { AnnouncementOverlay } from './AnnouncementOverlay.tsx';
import { addDismissedAnnouncementId, loadDismissedAnnouncementIds } from './announcements.ts';
import { UpdateNotice } from './UpdateNotice.tsx';

const shell = vi.hoisted(() => {
  const Plugins: Record<string, unknown> = {};
  window.VeskShell = { platform: 'android', Plugins };
  return Plugins;
});

const announcements = ['A', 'B', 'C'].map((id) => ({ id, title: `News ${id}`, highlights: [], isActive: true }));
const release = { version: '9.1', sizeBytes: 12_904_448 };
const respond = vi.fn(async (url: string) =>
  Response.json(url.includes('version-check') ? { updateAvailable: true, release } : { announcements }),
);
vi.stubGlobal('fetch', respond);

beforeEach(() => {
  localStorage.clear();
  AuthStore.setState({ isAuthenticated: true });
  ToastStore.setState({ toasts: [] });
});

async function open(notice: React.ReactNode) {
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        {notice}
        <Link to="/a">a</Link>
        <Link to="/b">b</Link>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await act(() => vi.waitFor(() => expect(find('section')).toBeTruthy()));
}
const find = (selector: string) => document.querySelector<HTMLElement>(`[role=dialog] ${selector}`);
const press = (selector: string) => act(async () => find(selector)?.click());
const isOpen = () => find('section') !== null && !find('section')?.closest('[inert]');

it('shows announcements one after another, each until it is dismissed', async () => {
  addDismissedAnnouncementId('A');
  await open(<AnnouncementOverlay />);
  expect(find('h2')?.textContent).toBe('News B');
  await press('[data-testid=announcement-notice-dismiss]');
  expect(find('h2')?.textContent).toBe('News C');
  await press('[data-testid=announcement-notice-dismiss]');
  expect(isOpen()).toBe(false);
  expect(loadDismissedAnnouncementIds()).toEqual(['A', 'B', 'C']);
});

it('asks for new announcements at a change of page, but not within a minute', async () => {
  await open(<AnnouncementOverlay />);
  const goTo = (path: string) => act(async () => document.querySelector<HTMLElement>(`a[href="${path}"]`)?.click());
  respond.mockClear();
  await goTo('/a');
  expect(respond).not.toHaveBeenCalled();
  const later = Date.now() + 61_000;
  const clock = vi.spyOn(Date, 'now').mockReturnValue(later);
  await goTo('/b');
  clock.mockRestore();
  expect(respond).toHaveBeenCalledOnce();
});

it('remembers the last 50 dismissed announcements', () => {
  for (let id = 0; id <= 50; id++) addDismissedAnnouncementId(String(id));
  addDismissedAnnouncementId('7');
  expect(loadDismissedAnnouncementIds()).toEqual(Array.from({ length: 50 }, (_, id) => String(id + 1)));
});

const stored = () => localStorage.getItem('vesk:dismissed-update-version');

it.each([
  ['is not offered again once it is on its way', async () => {}, '9.1', 0],
  ['is offered again after a failed download', () => Promise.reject(new Error('No space')), null, 1],
  ['is not offered again where the shell has no installer', undefined, '9.1', 0],
])('a release %s', async (_, downloadAndInstall, dismissed, toasts) => {
  shell.ApkInstaller = downloadAndInstall && { downloadAndInstall };
  await open(<UpdateNotice />);
  expect(find('p')?.textContent).toBe('澜岫 9.1 已发布（12.3 MB），建议立即更新到最新版本。');
  await press('[data-testid=release-update-confirm]');
  expect(isOpen()).toBe(false);
  expect([stored(), ToastStore.getState().toasts.length]).toEqual([dismissed, toasts]);
});
