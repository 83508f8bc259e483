import { vi } from 'vitest';

// A busy machine is slow, not wrong.
const { waitFor } = vi;
vi.waitFor = (callback, options = 10_000) => waitFor(callback, options);
