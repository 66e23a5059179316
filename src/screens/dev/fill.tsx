import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';

const Room: ComponentType =
  process.env.EXPO_PUBLIC_DEVELOPER_ROOMS === '1'
    ? require('@/src/shell/FillDeviceScreen').FillRoom
    : () => <Redirect href="/" />;

export default Room;
