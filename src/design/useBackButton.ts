import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { onBackButton } from '@/src/platform/device';

/** Handles the phone's back button while the screen is focused. Return true to prevent the default action. */
export function useBackButton(handlePress: () => boolean): void {
  const isFocused = useIsFocused();
  const onBackPress = useEffectEvent(handlePress);
  useEffect(() => (isFocused ? onBackButton(() => onBackPress()) : undefined), [isFocused]);
}
