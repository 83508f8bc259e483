import { expect, test } from '../support/fixtures.ts';

// A worker would answer for the files that the test holds back.
test.use({ locale: 'zh-CN' });

test('each language comes alone: the reader’s with the page, the other when it is chosen', async ({ page }) => {
  const [chinese, english] = ['登录 / 注册', 'Log in / Sign up'];
  /** Which of the two texts each dictionary that has arrived holds. */
  const dictionaries: string[][] = [];
  page.on('response', async (response) => {
    if (!/\/assets\/(en|zh-CN)\./.test(response.url())) return;
    const content = await response.text();
    dictionaries.push([chinese, english].filter((text) => content.includes(text)));
  });
  await page.goto('/login');
  const submit = page.getByTestId('login-btn-submit');
  await expect(submit).toHaveText(chinese);
  await expect.poll(() => dictionaries).toEqual([[chinese]]);

  let arrive = () => {};
  const onItsWay = new Promise<void>((done) => (arrive = done));
  await page.route('**/assets/en.*', (route) => onItsWay.then(() => route.continue()));
  await page.getByTestId('login-btn-lang-toggle').click();
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');
  await expect(submit, 'the old texts stay until the new ones are there').toHaveText(chinese);
  arrive();
  await expect(submit).toHaveText(english);
  await expect.poll(() => dictionaries).toEqual([[chinese], [english]]);

  await page.reload();
  await expect(submit).toHaveText(english);
});
