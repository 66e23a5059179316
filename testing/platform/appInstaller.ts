import type { AppInstaller } from '@/src/platform/appInstaller';
import { fakeDevice } from './device';

export const getAppInstaller = (): AppInstaller | null =>
  (fakeDevice.modules.get('app-packages') as AppInstaller) ?? null;
