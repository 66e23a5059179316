import type { Locator } from '@playwright/test';

/** Moves a finger sideways from the middle of a row. */
export async function swipe(row: Locator, by: number) {
  const box = await row.boundingBox();
  if (!box) throw new Error('The row is not on screen.');
  const page = row.page();
  const touch = await page.context().newCDPSession(page);
  const y = box.y + box.height / 2;
  const start = box.x + box.width / 2;
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: start, y }] });
  for (let step = 1; step <= 10; step += 1) {
    const x = start + (by * step) / 10;
    await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y }] });
    await page.waitForTimeout(30);
  }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
