import type { Locator } from '@playwright/test';

async function findCenter(row: Locator) {
  const rowBox = await row.boundingBox();
  if (!rowBox) throw new Error('The row is not on screen.');
  return { startX: rowBox.x + rowBox.width / 2, y: rowBox.y + rowBox.height / 2 };
}

/** Drags a row to the side with the mouse. A negative distance (in pixels) means to the left. */
export async function drag(row: Locator, distance: number) {
  const { startX, y } = await findCenter(row);
  const { mouse } = row.page();
  await mouse.move(startX, y);
  await mouse.down();
  await mouse.move(startX + distance, y, { steps: 10 });
  await mouse.up();
}

/** Swipes a row to the side. A negative distance (in pixels) means to the left. */
export async function swipe(row: Locator, distance: number) {
  const { startX, y } = await findCenter(row);
  const page = row.page();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: startX, y }] });
  for (let step = 1; step <= 10; step += 1) {
    const x = startX + (distance * step) / 10;
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y }] });
    await page.waitForTimeout(30);
  }
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
