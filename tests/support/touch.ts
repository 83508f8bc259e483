import type { Locator, Page } from '@playwright/test';

interface Point {
  x: number;
  y: number;
}

/** One finger on the page, as the browser gets it from a screen: it may turn into a scroll, a tap or a long press. */
export async function finger(page: Page) {
  const session = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  let at: Point = { x: 0, y: 0 };
  return {
    async press(point: Point) {
      at = point;
      await send('touchStart', at);
    },
    async moveBy(x: number, y: number) {
      const from = at;
      for (let step = 1; step <= 10; step++) {
        at = { x: from.x + (x * step) / 10, y: from.y + (y * step) / 10 };
        await send('touchMove', at);
      }
    },
    lift: () => send('touchEnd'),
  };
}

/** Answers a question that a tap has opened. In the same moment, it would be the second half of a double tap. */
export async function tapAnswer(button: Locator): Promise<void> {
  await button.page().waitForTimeout(500);
  await button.tap();
}
