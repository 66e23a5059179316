import type { GoogleAccount } from '@/src/platform/googleAccount';
import { device } from './device';

export const googleAccount = (): GoogleAccount | null =>
  (device.modules.get('google-account') as GoogleAccount) ?? null;
