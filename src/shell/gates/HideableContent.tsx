/*
 * Counts the hidden instances and reports the app as covered while there is at least one.
 */
import { type ReactNode, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { setAppCovered } from '@/src/platform/appCovered';

let hiddenContentCount = 0;

/** Hides its children, including open dialogs. The children keep their state. */
export function HideableContent({ hidden, children }: { hidden: boolean; children: ReactNode }) {
  useLayoutEffect(() => {
    if (!hidden) return;
    hiddenContentCount += 1;
    setAppCovered(true);
    return () => {
      // With two hidden instances, the first cleanup leaves a count of 1 and the app stays
      // covered. The second leaves 0 and uncovers it.
      hiddenContentCount -= 1;
      setAppCovered(hiddenContentCount > 0);
    };
  }, [hidden]);
  return (
    <View aria-hidden={hidden} style={[styles.content, hidden && styles.hidden]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  content: { flex: 1 },
  hidden: { display: 'none' },
});
