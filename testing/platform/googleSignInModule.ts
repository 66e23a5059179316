import type { GoogleAccount } from '@/src/platform/googleSignInModule';
import { device } from './device';

export const googleAccount = (): GoogleAccount | null =>
  (device.modules.get('google-account') as GoogleAccount) ?? null;
