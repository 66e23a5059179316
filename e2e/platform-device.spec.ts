import { expect, type Page, test } from '@playwright/test';
import { doubleTap } from './doubleTap';

async function openPlatformScreen(page: Page) {
  await page.goto('/dev/platform');
  await page.getByText('globalThis.platform').waitFor();
}

test.beforeEach(({ page }) => openPlatformScreen(page));

/** Shows a dialog with a question. Returns a function that waits for the user's answer. */
async function askQuestion(page: Page, options: { mustAnswer?: boolean } = {}) {
  const pendingAnswer = await page.evaluateHandle((extraOptions) => {
    const answers = [
      { id: 'keep', label: 'Giữ lại', role: 'cancel' as const },
      { id: 'delete', label: 'Xóa', role: 'destructive' as const },
    ];
    const question = { title: 'Xóa món đồ?', message: 'Không lấy lại được.', answers, ...extraOptions };
    return { pendingAnswer: platform.questions.askUser(question) };
  }, options);
  return () => pendingAnswer.evaluate(({ pendingAnswer }) => pendingAnswer);
}

test('returns the answer that the user chooses in a dialog', async ({ page }) => {
  const waitForAnswer = await askQuestion(page);
  const questionDialog = page.getByRole('alertdialog', { name: 'Xóa món đồ?' });
  await expect(questionDialog).toContainText('Không lấy lại được.');
  await questionDialog.getByRole('button', { name: 'Xóa' }).click();
  expect(await waitForAnswer()).toBe('delete');

  const waitForDismissal = await askQuestion(page);
  await page.keyboard.press('Escape');
  expect(await waitForDismissal()).toBeNull();

  const waitForRequiredAnswer = await askQuestion(page, { mustAnswer: true });
  for (let press = 0; press < 3; press += 1) await page.keyboard.press('Escape');
  await questionDialog.getByRole('button', { name: 'Giữ lại' }).click();
  expect(await waitForRequiredAnswer()).toBe('keep');
  await expect(questionDialog).toHaveCount(0);
});

test('closes only one of two open dialogs on a double tap', async ({ page }) => {
  const waitForNextAnswer = await askQuestion(page);
  const waitForAnswer = await askQuestion(page);
  await doubleTap(page.getByRole('button', { name: 'Xóa' }).last());
  expect(await waitForAnswer()).toBe('delete');
  await expect(page.getByRole('alertdialog')).toHaveCount(1);
  await page.keyboard.press('Escape');
  expect(await waitForNextAnswer()).toBeNull();
});

test('hides open dialogs and sheets behind the lock screen', async ({ page }) => {
  await page.getByRole('button', { name: 'Open a sheet' }).click();
  const noteField = page.getByPlaceholder('A note');
  await expect(noteField).toBeFocused();
  await noteField.fill('Cà phê');

  const waitForAnswer = await askQuestion(page);
  const deleteButton = page.getByRole('button', { name: 'Xóa' });
  await expect(deleteButton).toBeVisible();

  await page.evaluate(() => platform.cover.setAppCovered(true));
  await expect(deleteButton).toBeHidden();
  await expect(noteField).toBeHidden();
  // While the dialogs are hidden, the user can tap the screen below them, such as the lock screen.
  await page.getByRole('button', { name: 'Open the camera' }).click({ trial: true });
  const waitForLateAnswer = await askQuestion(page);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  await page.evaluate(() => platform.cover.setAppCovered(false));
  await deleteButton.last().click();
  expect(await waitForLateAnswer()).toBe('delete');
  await deleteButton.click();
  expect(await waitForAnswer()).toBe('delete');
  await expect(noteField).toHaveValue('Cà phê');

  await page.keyboard.press('Escape');
  await expect(noteField).toHaveCount(0);
});

test('closes an open sheet when the user goes back in the browser', async ({ page }) => {
  await page.evaluate(() => history.pushState(history.state, '', '?next-screen'));
  await page.getByRole('button', { name: 'Open a sheet' }).click();
  // goBack() never resolves, because the app cancels the navigation.
  page.goBack().catch(() => {});
  await expect(page.getByPlaceholder('A note')).toHaveCount(0);
  await expect(page).toHaveURL('/dev/platform?next-screen');
});

test('rotates and resizes a photo from the camera', async ({ page }) => {
  const permission = await page.evaluate(() => platform.camera.requestCameraPermission());
  expect(permission).toEqual({ granted: true, canAskAgain: true });
  await page.getByRole('button', { name: 'Open the camera' }).click();
  await expect(page.getByText('Camera: ready')).toBeVisible();
  const { photo, edited, size, firstBytes, fileSize } = await page.evaluate(async () => {
    const { files, images, liveCamera } = platform;
    const { uri } = await liveCamera.current!.takePhoto();
    const steps = [{ rotate: 90 }, { resize: { width: 300 } }];
    const edited = await images.editImage(uri, steps, { quality: 0.7, base64: true });
    return {
      photo: await images.getImageSize(uri),
      edited,
      size: await images.getImageSize(edited.uri),
      firstBytes: [...(await files.readBytes(edited.uri)).slice(0, 3)],
      fileSize: (await files.getFileInfo(edited.uri))?.size,
    };
  });
  expect(photo.width).toBeGreaterThan(1000);
  expect(size).toEqual({ width: 300, height: Math.round((300 * photo.width) / photo.height) });
  expect(edited).toMatchObject(size);
  expect(edited.uri).toMatch(/^file:\/\/\/cache\/.+\.jpg$/);
  expect(firstBytes).toEqual([0xff, 0xd8, 0xff]);
  expect(atob(edited.base64 ?? '')).toHaveLength(fileSize ?? 0);
});

test('can display a photo that the user has chosen', async ({ page }) => {
  const chooser = page.waitForEvent('filechooser');
  const pickedPhoto = page.evaluate(() => platform.picker.pickPhoto());
  const pngBase64 =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const buffer = Buffer.from(pngBase64, 'base64');
  await (await chooser).setFiles({ name: 'món.png', mimeType: 'image/png', buffer });
  const photo = await pickedPhoto;
  expect(photo).toMatchObject({ width: 1, height: 1, size: buffer.length, mimeType: 'image/png' });

  const naturalWidth = await page.evaluate(async (uri) => {
    const displayUri = await platform.images.openImageForDisplay(uri);
    const image = new Image();
    image.src = displayUri.uri;
    await image.decode();
    displayUri.release();
    return image.naturalWidth;
  }, photo!.uri);
  expect(naturalWidth).toBe(1);
});

test('opens the file picker only after a tap', async ({ page }) => {
  const latePick = page.evaluate(async () => {
    await new Promise((resolve) => setTimeout(resolve, 6000));
    return platform.picker.pickPhoto();
  });
  await expect(latePick).rejects.toThrow(/user activation/i);
});

test('receives the sign-in result from a separate browser window', async ({ page, context }) => {
  const signInPage = context.waitForEvent('page');
  const result = page.evaluate(() => {
    const { openSignInPage, getSignInReturnUrl } = platform.webPages;
    return openSignInPage(getSignInReturnUrl('dev/platform?code=1'), getSignInReturnUrl('dev/platform'));
  });
  await (await signInPage).waitForEvent('close');
  expect(await result).toEqual({ type: 'success', url: `${page.url()}?code=1` });
});
