import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

const Room: ComponentType =
  process.env.EXPO_PUBLIC_DEVELOPER_ROOMS === '1'
    ? require('@/src/design/ComponentGallery').Gallery
    : () => <Redirect href="/" />;

export default Room;
