import type { GoogleSignInModule } from '@/src/platform/googleSignInModule';
import { fakeDevice } from './device';

export const getGoogleSignInModule = (): GoogleSignInModule | null =>
  (fakeDevice.modules.get('google-account') as GoogleSignInModule) ?? null;
