import { expect, type Page, test } from '@playwright/test';
import { doubleTap } from './doubleTap';

async function openRoom(page: Page) {
  await page.goto('/dev/platform');
  await page.getByText('globalThis.platform').waitFor();
}

test.beforeEach(({ page }) => openRoom(page));

/** Asks without waiting for the answer; the returned function waits for it. */
async function ask(page: Page, options: { mustAnswer?: boolean } = {}) {
  const answer = await page.evaluateHandle((more) => {
    const answers = [
      { id: 'keep', label: 'Giữ lại', role: 'cancel' as const },
      { id: 'delete', label: 'Xóa', role: 'destructive' as const },
    ];
    const question = { title: 'Xóa món đồ?', message: 'Không lấy lại được.', answers, ...more };
    return { given: platform.questions.ask(question) };
  }, options);
  return () => answer.evaluate(({ given }) => given);
}

test('a question gets its answer', async ({ page }) => {
  const chosen = await ask(page);
  const question = page.getByRole('alertdialog', { name: 'Xóa món đồ?' });
  await expect(question).toContainText('Không lấy lại được.');
  await question.getByRole('button', { name: 'Xóa' }).click();
  expect(await chosen()).toBe('delete');

  const dismissed = await ask(page);
  await page.keyboard.press('Escape');
  expect(await dismissed()).toBeNull();

  const insistent = await ask(page, { mustAnswer: true });
  for (let press = 0; press < 3; press += 1) await page.keyboard.press('Escape');
  await question.getByRole('button', { name: 'Giữ lại' }).click();
  expect(await insistent()).toBe('keep');
  await expect(question).toHaveCount(0);
});

test('a double tap answers one question, not the next one too', async ({ page }) => {
  const next = await ask(page);
  const chosen = await ask(page);
  await doubleTap(page.getByRole('button', { name: 'Xóa' }).last());
  expect(await chosen()).toBe('delete');
  await expect(page.getByRole('alertdialog')).toHaveCount(1);
  await page.keyboard.press('Escape');
  expect(await next()).toBeNull();
});

test('a question stands above an open sheet, and neither shows while the app is covered', async ({
  page,
}) => {
  await page.getByRole('button', { name: 'Open a sheet' }).click();
  const note = page.getByPlaceholder('A note');
  await expect(note).toBeFocused();
  await note.fill('Cà phê');

  const chosen = await ask(page);
  const answer = page.getByRole('button', { name: 'Xóa' });
  await expect(answer).toBeVisible();

  await page.evaluate(() => platform.cover.setAppCovered(true));
  await expect(answer).toBeHidden();
  await expect(note).toBeHidden();
  // What lies below is in reach again: this is where the lock screen stands.
  await page.getByRole('button', { name: 'Open the camera' }).click({ trial: true });
  const late = await ask(page);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await page.evaluate(() => platform.cover.setAppCovered(false));
  await answer.last().click();
  expect(await late()).toBe('delete');
  await answer.click();
  expect(await chosen()).toBe('delete');
  await expect(note).toHaveValue('Cà phê');

  await page.keyboard.press('Escape');
  await expect(note).toHaveCount(0);
});

test('the back button of the browser closes a sheet rather than leave the screen', async ({ page }) => {
  await page.evaluate(() => history.pushState(history.state, '', '?next-screen'));
  await page.getByRole('button', { name: 'Open a sheet' }).click();
  // Never resolves: the browser goes nowhere.
  page.goBack().catch(() => {});
  await expect(page.getByPlaceholder('A note')).toHaveCount(0);
  await expect(page).toHaveURL('/dev/platform?next-screen');
});

test('a picture from the camera comes back turned, smaller and as a JPEG', async ({ page }) => {
  const permission = await page.evaluate(() => platform.camera.requestCameraPermission());
  expect(permission).toEqual({ granted: true, canAskAgain: true });
  await page.getByRole('button', { name: 'Open the camera' }).click();
  await expect(page.getByText('Camera: ready')).toBeVisible();
  const { photo, edited, size, head, written } = await page.evaluate(async () => {
    const { files, images, liveCamera } = platform;
    const { uri } = await liveCamera.current!.takePhoto();
    const steps = [{ rotate: 90 }, { resize: { width: 300 } }];
    const edited = await images.editImage(uri, steps, { quality: 0.7, base64: true });
    return {
      photo: await images.getImageSize(uri),
      edited,
      size: await images.getImageSize(edited.uri),
      head: [...(await files.readBytes(edited.uri)).slice(0, 3)],
      written: (await files.getFileInfo(edited.uri))?.size,
    };
  });
  expect(photo.width).toBeGreaterThan(1000);
  expect(size).toEqual({ width: 300, height: Math.round((300 * photo.width) / photo.height) });
  expect(edited).toMatchObject(size);
  expect(edited.uri).toMatch(/^file:\/\/\/cache\/.+\.jpg$/);
  expect(head).toEqual([0xff, 0xd8, 0xff]);
  expect(atob(edited.base64 ?? '')).toHaveLength(written ?? 0);
});

test('a picked photo can be read like any other file, and drawn', async ({ page }) => {
  const chooser = page.waitForEvent('filechooser');
  const picked = page.evaluate(() => platform.picker.pickPhoto());
  const pixel =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const buffer = Buffer.from(pixel, 'base64');
  await (await chooser).setFiles({ name: 'món.png', mimeType: 'image/png', buffer });
  const photo = await picked;
  expect(photo).toMatchObject({ width: 1, height: 1, size: buffer.length, mimeType: 'image/png' });

  const drawn = await page.evaluate(async (uri) => {
    const shown = await platform.images.createDisplayUri(uri);
    const image = new Image();
    image.src = shown.uri;
    await image.decode();
    shown.release();
    return image.naturalWidth;
  }, photo!.uri);
  expect(drawn).toBe(1);
});

test('a picker fails when the browser has forgotten the tap', async ({ page }) => {
  const late = page.evaluate(async () => {
    await new Promise((resolve) => setTimeout(resolve, 6000));
    return platform.picker.pickPhoto();
  });
  await expect(late).rejects.toThrow(/user activation/i);
});

test('a sign-in page hands its reply to the window that asked', async ({ page, context }) => {
  const opened = context.waitForEvent('page');
  const outcome = page.evaluate(() => {
    const { openSignInPage, signInReturnUrl } = platform.webPages;
    return openSignInPage(signInReturnUrl('dev/platform?code=1'), signInReturnUrl('dev/platform'));
  });
  await (await opened).waitForEvent('close');
  expect(await outcome).toEqual({ type: 'success', url: `${page.url()}?code=1` });
});
