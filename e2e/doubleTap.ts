import { expect, type Locator } from '@playwright/test';

/** As a finger does it that has learned on a mouse. */
export async function doubleTap(target: Locator) {
  await expect(target).toBeEnabled();
  const { x, y, width, height } = (await target.boundingBox())!;
  const page = target.page();
  const touch = await page.context().newCDPSession(page);
  const finger = { x: x + width / 2, y: y + height / 2 };
  // All at once: a busy machine would make two single taps of it.
  await Promise.all(
    [[finger], [], [finger], []].map((touchPoints) =>
      touch.send('Input.dispatchTouchEvent', {
        type: touchPoints.length > 0 ? 'touchStart' : 'touchEnd',
        touchPoints,
      }),
    ),
  );
}
