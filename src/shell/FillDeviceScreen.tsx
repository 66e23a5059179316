/*
 * Switches the app to local mode if nobody is signed in, then offers the data provider's `replace`
 * function as a global that scripts can call.
 */
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';

/**
 * Only `var` adds a property to the type of `globalThis`; `let` or `const` wouldn't.
 */
declare global {
  var fillDevice: (document: GuestFinance) => Promise<void>;
}

/** A screen for developers and tests. It can replace all data on this device with test data. */
export function FillDeviceScreen() {
  const { session, localMode, enterLocalMode } = useAuth();
  const { loading, replace } = useGuestFinance();
  useEffect(() => {
    if (!session && !localMode) void enterLocalMode();
  }, [session, localMode, enterLocalMode]);

  // The function must not be offered before the stored data is loaded.
  const isReady = localMode && !loading;
  if (isReady) globalThis.fillDevice = replace;
  return (
    <View style={styles.screen}>
      <Text>{session ? 'Sign out first' : isReady ? 'globalThis.fillDevice(document)' : '…'}</Text>
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1, padding: 24 } });
