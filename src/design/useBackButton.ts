import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { onBackButton } from '@/src/platform/device';

/** Calls `handlePress` when the user presses the phone's back button. */
export function useBackButton(handlePress: () => boolean): void {
  const isFocused = useIsFocused();
  const onBackPress = useEffectEvent(handlePress);
  useEffect(() => (isFocused ? onBackButton(() => onBackPress()) : undefined), [isFocused]);
}
