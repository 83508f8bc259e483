// Runs the files in bench/, all or those named; each prints counts and ratios, which hardly depend on the machine.
import { readdirSync } from 'node:fs';
import { createServer } from 'vite';

const named = process.argv.slice(2);
const files = readdirSync('bench').filter((file) => file.endsWith('.ts'));
const server = await createServer({
  appType: 'custom',
  server: { middlewareMode: true, ws: false },
  logLevel: 'error',
});
for (const file of files.filter((name) => named.length === 0 || named.some((part) => name.startsWith(part)))) {
  console.log(`\n${file}`);
  await server.ssrLoadModule(`/bench/${file}`);
}
await server.close();
process.exit(); // caches keep timers
