import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Unit tests get a temporary folder of their own, which goes when they have run. */
export default function setup(): () => void {
  const folder = mkdtempSync(join(tmpdir(), 'vesk-tests-'));
  process.env['TMPDIR'] = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
