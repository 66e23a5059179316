import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';

declare global {
  var fillDevice: (document: GuestFinance) => Promise<void>;
}

/** Moves a whole life of money into this device, from a developer's console or a journey. */
export function FillRoom() {
  const { session, localMode, enterLocalMode } = useAuth();
  const { loading, replace } = useGuestFinance();
  useEffect(() => {
    if (!session && !localMode) void enterLocalMode();
  }, [session, localMode, enterLocalMode]);

  const ready = localMode && !loading;
  if (ready) globalThis.fillDevice = replace;
  return (
    <View style={styles.room}>
      <Text>{session ? 'Sign out first' : ready ? 'globalThis.fillDevice(document)' : '…'}</Text>
    </View>
  );
}

const styles = StyleSheet.create({ room: { flex: 1, padding: 24 } });
