import { fakeDevice } from '@/testing/platform/device';
import { createBootstrapIntentGate, redirectSystemPath } from './bootstrapIntentGate';

const laterLink = (path: string) => ({ path, initial: false });

test('opens only the newest link after the app has started', async () => {
  const gate = createBootstrapIntentGate();
  const older = gate.redirect(laterLink('/bills'));
  const newer = gate.redirect(laterLink('/budgets'));
  expect(await older).toBe('');

  gate.ready();
  expect(await newer).toBe('/budgets');
  expect(gate.redirect(laterLink('/profile'))).toBe('/profile');

  gate.notReady();
  const opened = jest.fn();
  const waiting = Promise.resolve(gate.redirect(laterLink('/planning'))).then(opened);
  await Promise.resolve();
  expect(opened).not.toHaveBeenCalled();
  gate.ready();
  await waiting;
  expect(opened).toHaveBeenCalledWith('/planning');
});

test('immediately opens the link that has started the app', async () => {
  const launchLink = { path: '/', initial: true };
  expect(await redirectSystemPath(launchLink)).toBe('/');
  fakeDevice.launchLink = 'tandry://transactions?kind=expense';
  expect(await redirectSystemPath(launchLink)).toBe('tandry://transactions?kind=expense');
});
