import type { GoogleSignInModule } from '@/src/platform/googleSignInModule';
import { device } from './device';

export const googleSignInModule = (): GoogleSignInModule | null =>
  (device.modules.get('google-account') as GoogleSignInModule) ?? null;
