import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GroupLabel, PaperGroup } from '@/src/design/settingsComponents';

/** A group of settings with a label above it. */
export function SettingsGroup({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.group}>
      <GroupLabel>{label}</GroupLabel>
      <PaperGroup>{children}</PaperGroup>
    </View>
  );
}

const styles = StyleSheet.create({ group: { gap: 10 } });
