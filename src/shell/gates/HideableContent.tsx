import { type ReactNode, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { setAppCovered } from '@/src/platform/appCovered';

let drawnVeils = 0;

/**
 * Takes what it holds out of sight and out of reach without ending it. Sheets and questions draw outside of the
 * tree, so they are covered with it.
 */
export function Veil({ drawn, children }: { drawn: boolean; children: ReactNode }) {
  useLayoutEffect(() => {
    if (!drawn) return;
    drawnVeils += 1;
    setAppCovered(true);
    return () => {
      drawnVeils -= 1;
      setAppCovered(drawnVeils > 0);
    };
  }, [drawn]);
  return (
    <View aria-hidden={drawn} style={[styles.whole, drawn && styles.drawn]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  drawn: { display: 'none' },
});
