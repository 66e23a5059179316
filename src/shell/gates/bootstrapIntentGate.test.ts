import { device } from '@/testing/platform/device';
import { createBootstrapIntentGate, redirectSystemPath } from './bootstrapIntentGate';

const later = (path: string) => ({ path, initial: false });

test('links wait for the gate, and only the newest opens', async () => {
  const gate = createBootstrapIntentGate();
  const older = gate.redirect(later('/bills'));
  const newer = gate.redirect(later('/budgets'));
  expect(await older).toBe('');

  gate.ready();
  expect(await newer).toBe('/budgets');
  expect(gate.redirect(later('/profile'))).toBe('/profile');

  gate.notReady();
  const opened = jest.fn();
  const waiting = Promise.resolve(gate.redirect(later('/planning'))).then(opened);
  await Promise.resolve();
  expect(opened).not.toHaveBeenCalled();
  gate.ready();
  await waiting;
  expect(opened).toHaveBeenCalledWith('/planning');
});

test('the link that launched the app opens at once, as the phone tells it', async () => {
  const launched = { path: '/', initial: true };
  expect(await redirectSystemPath(launched)).toBe('/');
  device.launchLink = 'tandry://transactions?kind=expense';
  expect(await redirectSystemPath(launched)).toBe('tandry://transactions?kind=expense');
});
