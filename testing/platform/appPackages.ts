import type { AppPackages } from '@/src/platform/appPackages';
import { device } from './device';

export const appPackages = (): AppPackages | null =>
  (device.modules.get('app-packages') as AppPackages) ?? null;
