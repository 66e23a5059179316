import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

// The condition is evaluated during the build, so production builds don't contain this screen.
const DeveloperScreen: ComponentType =
  process.env.EXPO_PUBLIC_DEVELOPER_ROOMS === '1'
    ? require('@/src/shell/PlatformTestScreen').PlatformTestScreen
    : () => <Redirect href="/" />;

export default DeveloperScreen;
