import type { Page } from '@playwright/test';
import { adminPaths } from '#admin/frame/adminPaths.ts';
import { pagePaths } from '#shell/navigation/paths.ts';
import { requestsOf } from '../support/api.ts';
import { demoTokens, signInAsDemoUser } from '../support/demo.ts';
import { expect, test } from '../support/ownBackend.ts';
import { expectIntactPage, expectSoundPage } from '../support/soundPage.ts';

// Walks both tables of pages, so a page that is added later is walked too.

const PAGES_PER_TEST = 12;

const patternsOf = (paths: Record<string, string | { pattern: string }>) =>
  Object.values(paths).map((path) => (typeof path === 'string' ? path : path.pattern));

const sides = [
  { side: 'the user’s side', patterns: patternsOf(pagePaths), demoUser: 'ning', role: 'USER', width: 360 },
  { side: 'the console', patterns: patternsOf(adminPaths), demoUser: 'lan', role: 'ADMIN', width: 390 },
] as const;

/** Ids of the demo data for a pattern's segments: the first row that fits gives them. */
async function demoIds(page: Page): Promise<[RegExp, ...string[]][]> {
  const ask = requestsOf(page, await demoTokens(page, 'ning'));
  const conversations: { id: string; type: string; character?: object }[] = (await ask('GET /conversations'))
    .conversations;
  const chat = conversations.find(({ character }) => character)?.id ?? '';
  const group = conversations.find(({ type }) => type === 'group')?.id ?? '';
  return [
    [/^\/admin\/users/, 'ning', chat],
    [/^\/admin\/models/, 'qingya-main'],
    [/^\/admin\/routing/, 'chat'],
    [/^\/admin\/tools/, 'memory_recall'],
    [/^\/admin/, 'bojun', 'current'],
    [/^\/play/, 'wechat-buddy'],
    [/^\/chat\/group/, group],
    [/^\/(messages|session|conversation|chat\/:)/, chat],
    [/^\/create/, 'voice'],
    [/edit-workspace/, 'kojo', 'image'],
    [/^\/p\//, 'character', 'bojun'],
    [/./, 'bojun'],
  ];
}

/** Without these nobody gets as far as a page. */
const SESSION_READS = /\/api\/(users\/me$|auth\/|.*gate-decision)/;

const changeReads = (page: Page, change: Parameters<Page['route']>[1]) =>
  page.route('**/api/**', (route, request) =>
    request.method() === 'GET' && !SESSION_READS.test(request.url()) ? change(route, request) : route.continue(),
  );

const WRITTEN_BY_PEOPLE =
  /^(nickname|userNickname|userLabel|name|displayName|characterName|originalName|title|content|contentPreview|description|publicIntro|tagline)$/;

/** Puts a value in the place of every text that people write. */
const replaceTexts = (page: Page, value: unknown) =>
  changeReads(page, async (route) => {
    const response = await route.fetch();
    if (!response.headers()['content-type']?.includes('json')) return route.fulfill({ response });
    const json = JSON.parse(await response.text(), (name, text) =>
      typeof text === 'string' && WRITTEN_BY_PEOPLE.test(name) ? value : text,
    );
    return route.fulfill({ response, json });
  });

const HOSTILE_TEXT = `<img src=x onerror="throw new Error('markup ran')">[link](javascript:alert(1))${'W'.repeat(5000)}`;

const situations = [
  { situation: 'with the demo data', check: expectSoundPage },
  { situation: 'as a new user', isNew: true, check: expectSoundPage },
  {
    situation: 'with every read refused',
    prepare: (page: Page) => changeReads(page, (route) => route.fulfill({ status: 409, json: { message: 'Refused' } })),
    check: expectSoundPage,
  },
  {
    situation: 'with hostile texts',
    prepare: (page: Page) => replaceTexts(page, HOSTILE_TEXT),
    check: expectIntactPage,
  },
  {
    situation: 'with objects for texts',
    prepare: (page: Page) => replaceTexts(page, { text: 1 }),
    check: expectIntactPage,
  },
];

for (const { side, patterns, demoUser, role, width } of sides) {
  test.describe(side, () => {
    test.use({ locale: 'zh-CN', viewport: { width, height: 780 } });
    test.slow();

    for (const { situation, isNew, prepare, check } of situations) {
      for (let first = 0; first < patterns.length; first += PAGES_PER_TEST) {
        test(`${situation}, from ${patterns[first]}`, async ({ page, backend }) => {
          const samples = await demoIds(page);
          await (isNew ? backend.signIn(page, { role }) : signInAsDemoUser(page, demoUser));
          await prepare?.(page);
          const problems: string[] = [];
          page.on('pageerror', ({ message }) => problems.push(`${page.url()}: ${message}`));

          for (const pattern of patterns.slice(first, first + PAGES_PER_TEST)) {
            const [, ...ids] = samples.find(([fits]) => fits.test(pattern)) ?? [];
            await page.goto(
              pattern.replace(/:\w+/g, () => ids.shift() ?? ''),
              { waitUntil: 'networkidle' },
            );
            await check(page).catch(({ message }: Error) => problems.push(`${pattern}: ${message.slice(0, 500)}`));
          }
          await page.unrouteAll({ behavior: 'ignoreErrors' });
          expect(problems).toEqual([]);
        });
      }
    }
  });
}
