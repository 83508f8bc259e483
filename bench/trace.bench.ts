import type { Locator } from '@playwright/test';
import { listTraces, sampleTrace } from '../tests/support/traces.ts';
import { expect, expectAtMost, test } from './support/fixtures.ts';
import { taskDurations } from './support/tasks.ts';

test.use({ serviceWorkers: 'block' });

const SIZE = 500_000;
const LINE = '她凌晨三点起来揉面，oven at 230 °C，窗外的河还是黑的。\n';
const filled = (line: string, size: number) => line.repeat(Math.ceil(size / Buffer.byteLength(line)));

const prompts = {
  'as a system prompt': { systemPrompt: filled(LINE, SIZE) },
  'in one line': { systemPrompt: filled(LINE.trim(), SIZE) },
  'in 500 messages': {
    messages: Array.from({ length: 500 }, () => ({ role: 'user', content: filled(LINE, SIZE / 500) })),
  },
};

test('Opening a trace with a prompt of 500 kB', async ({ page, browser, backend }) => {
  await backend.signIn(page, { role: 'ADMIN' });
  const click = async (control: Locator, shown: Locator) => {
    await control.click();
    await expect(shown).toBeVisible();
    await page.waitForTimeout(400);
  };
  for (const [form, prompt] of Object.entries(prompts)) {
    await page.route('**/llm-traces/*', (route) => route.fulfill({ json: sampleTrace(prompt) }));
    await listTraces(page, ['long']);
    // Test ids and text would be searched for within the page, and count as its work.
    const durations = await taskDurations(browser, page, async () => {
      await click(page.locator('[data-row-id] td').first(), page.locator('[role=tabpanel] pre'));
      await click(
        page.locator('[role=tabpanel] section > button').nth(1),
        page.locator('[role=tabpanel] ol > li').first(),
      );
      await click(page.locator('[role=tab]').nth(2), page.locator('[role=tabpanel] > pre'));
    });
    expectAtMost(100, `ms for the longest task of prompt, messages and request body, ${form}`, Math.max(...durations));
  }
});
