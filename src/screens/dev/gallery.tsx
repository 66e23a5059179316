import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

const DeveloperScreen: ComponentType =
  process.env.EXPO_PUBLIC_DEVELOPER_ROOMS === '1'
    ? require('@/src/design/ComponentGallery').ComponentGallery
    : () => <Redirect href="/" />;

export default DeveloperScreen;
