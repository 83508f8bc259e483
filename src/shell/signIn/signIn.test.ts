import { afterEach, expect, it, vi } from 'vitest';
import { upgradeLandingGuestSession } from './landingGuest.ts';
import { requestOneTapCredential } from './oneTap.ts';
import { isValidLoginAccount, toLoginIdentifier } from './validators.ts';
import { loadWxLoginSdk } from './wxLogin.ts';

afterEach(() => void vi.unstubAllGlobals());

it.each([
  ['13912345678', true],
  [' 13912345678 ', true],
  ['12912345678', false],
  ['1391234567', false],
  ['139123456789', false],
  ['a@b.cn', true],
  ['a@bcn', false],
  ['a@.cn', false],
  ['a b@c.cn', false],
])('takes "%s" for an account: %s', (account, isValid) => expect(isValidLoginAccount(account)).toBe(isValid));

it('sends an account as an e-mail address or a phone number', () => {
  expect(toLoginIdentifier(' Lin@Vesk.AI ')).toEqual({ email: 'lin@vesk.ai' });
  expect(toLoginIdentifier(' 13912345678 ')).toEqual({ phone: '13912345678' });
});

it('asks the phone shell for the credential, and says so when there is none', async () => {
  await expect(requestOneTapCredential('mock')).rejects.toMatchObject({ code: 'plugin_unavailable' });
  vi.stubGlobal('VeskShell', { Plugins: { MobileOneTap: { login: async () => ({ credential: 'proof' }) } } });
  expect(await requestOneTapCredential('mock')).toBe('proof');
});

it('adds WeChat’s script once, and again after a failure', async () => {
  const added = vi.spyOn(document.head, 'append').mockImplementation(() => {});
  const script = () => added.mock.lastCall?.[0] as HTMLScriptElement;
  const both = [loadWxLoginSdk(), loadWxLoginSdk()];
  expect(added).toHaveBeenCalledTimes(1);
  script().dispatchEvent(new Event('error'));
  for (const load of both) await expect(load).rejects.toThrow('wxLogin sdk load failed');
  const again = loadWxLoginSdk();
  expect(added).toHaveBeenCalledTimes(2);
  script().dispatchEvent(new Event('load'));
  await again;
});

it('hands over the guest of the landing page, and keeps them while the backend cannot take them', async () => {
  const key = 'vesk.landingGuestSession.v1';
  const backend = vi.fn(async () => new Response('{}', { status: 500 }));
  vi.stubGlobal('fetch', backend);
  localStorage.setItem(key, 'not JSON');
  await upgradeLandingGuestSession();
  expect(backend).not.toHaveBeenCalled();

  localStorage.setItem(key, '{"guestToken":"guest"}');
  await upgradeLandingGuestSession();
  expect(localStorage.getItem(key)).not.toBeNull();

  backend.mockImplementation(async () => new Response('{}'));
  await upgradeLandingGuestSession();
  expect(backend).toHaveBeenLastCalledWith(
    expect.stringContaining('/guest/session/upgrade'),
    expect.objectContaining({ body: expect.stringContaining('"guestToken":"guest"') }),
  );
  expect(localStorage.getItem(key)).toBeNull();
});
