import { signIn, test } from './signedIn';

test('explore', async ({ page, server }) => {
  const account = server.addAccount();
  await signIn(page, account);
  await page.waitForTimeout(2000);
  console.log(await page.evaluate(() => [...document.querySelectorAll('dialog')].map((d) => [d.open, d.outerHTML.slice(0, 200)])));
  await page.reload();
  await page.waitForTimeout(2000);
  console.log(await page.evaluate(() => [...document.querySelectorAll('dialog')].map((d) => [d.open, d.outerHTML.slice(0, 200)])));
});
