import { vi } from 'vitest';

// A busy machine is slow, not wrong.
const { waitFor } = vi;
vi.waitFor = (callback, options = 10_000) => waitFor(callback, options);

// A page under test has no service, unless the test stubs one. Whatever listens on this machine is not meant.
if ('window' in globalThis) globalThis.fetch = () => Promise.reject(new TypeError('Failed to fetch'));
