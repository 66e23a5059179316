import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { onBackButton } from '@/src/platform/device';

/** Hears the phone's back button while this screen is in front. `press` gives true when it dealt with it. */
export function useBackButton(press: () => boolean): void {
  const inFront = useIsFocused();
  const onPress = useEffectEvent(press);
  useEffect(() => (inFront ? onBackButton(() => onPress()) : undefined), [inFront]);
}
