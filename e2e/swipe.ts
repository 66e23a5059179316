import type { Locator } from '@playwright/test';

async function middleOf(row: Locator) {
  const box = await row.boundingBox();
  if (!box) throw new Error('The row is not on screen.');
  return { start: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/** Drags a row sideways with the mouse. */
export async function drag(row: Locator, by: number) {
  const { start, y } = await middleOf(row);
  const { mouse } = row.page();
  await mouse.move(start, y);
  await mouse.down();
  await mouse.move(start + by, y, { steps: 10 });
  await mouse.up();
}

/** Moves a finger sideways from the middle of a row. */
export async function swipe(row: Locator, by: number) {
  const { start, y } = await middleOf(row);
  const page = row.page();
  const touch = await page.context().newCDPSession(page);
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: start, y }] });
  for (let step = 1; step <= 10; step += 1) {
    const x = start + (by * step) / 10;
    await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y }] });
    await page.waitForTimeout(30);
  }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
