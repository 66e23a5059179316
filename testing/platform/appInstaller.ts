import type { AppPackages } from '@/src/platform/appInstaller';
import { device } from './device';

export const appPackages = (): AppPackages | null =>
  (device.modules.get('app-packages') as AppPackages) ?? null;
