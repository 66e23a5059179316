import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

// Left out of the product's script: the build puts the setting's value here.
const Room: ComponentType =
  process.env.EXPO_PUBLIC_DEVELOPER_ROOMS === '1'
    ? require('@/src/shell/PlatformTestScreen').PlatformRoom
    : () => <Redirect href="/" />;

export default Room;
