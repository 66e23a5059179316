import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GroupLabel, PaperGroup } from '@/src/design/settingsComponents';

/** A card of rows under its label. */
export function SettingsGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      <GroupLabel>{label}</GroupLabel>
      <PaperGroup>{children}</PaperGroup>
    </View>
  );
}

const styles = StyleSheet.create({ group: { gap: 10 } });
