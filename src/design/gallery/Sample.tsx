/*
 * Renders one labelled block of a component gallery. The name is both the visible heading and the
 * `testID`, and `row` picks a wrapping horizontal layout instead of a vertical stack.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GroupLabel } from '../settingsComponents';

/** Shows examples of one component below a heading. */
export function Sample({
  name,
  row = false,
  children,
}: {
  name: string;
  row?: boolean;
  children: ReactNode;
}) {
  return (
    <View testID={name} style={styles.sample}>
      <GroupLabel>{name}</GroupLabel>
      <View style={row ? styles.row : styles.column}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  sample: { gap: 12, marginTop: 28 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
  column: { gap: 12 },
});
