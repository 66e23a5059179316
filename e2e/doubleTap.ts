import { expect, type Locator } from '@playwright/test';

/** Simulates a double tap on an element. */
export async function doubleTap(target: Locator) {
  await expect(target).toBeEnabled();
  const { x, y, width, height } = (await target.boundingBox())!;
  const page = target.page();
  const devtools = await page.context().newCDPSession(page);
  const touchPoint = { x: x + width / 2, y: y + height / 2 };
  // Sends all events together, because a busy machine could delay the second tap.
  await Promise.all(
    [[touchPoint], [], [touchPoint], []].map((touchPoints) =>
      devtools.send('Input.dispatchTouchEvent', {
        type: touchPoints.length > 0 ? 'touchStart' : 'touchEnd',
        touchPoints,
      }),
    ),
  );
}
