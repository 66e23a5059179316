import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { requireOwner } from '@/src/session/requireOwner';
import { KeepsakeCollection } from './KeepsakeCollection';
import { KeepsakeEditor } from './KeepsakeEditor';
import type { Keepsake } from './keepsake';
import { useShelf } from './keepsakeRepository';
import { waitsForConnection } from './useKeepsakeEditor';
import { useKeepsakes } from './useKeepsakes';
import { useWaitingKeepsakes } from './usePendingKeepsakeCount';

/** Things worth keeping, with their photos and deadlines. */
export const KeepsakesScreen = requireOwner(function KeepsakesScreen() {
  const shelf = useShelf();
  const collection = useKeepsakes(shelf);
  const [editing, setEditing] = useState<Keepsake | 'new' | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  // The connection may come back while the person still looks at the list.
  const waits = useWaitingKeepsakes() > 0;
  const isSent = !waits && notice === waitsForConnection;
  const open = (item: Keepsake | 'new') => {
    setNotice(null);
    setEditing(item);
  };

  return (
    <>
      {/* It stays where the person has left it. */}
      <View style={editing ? styles.away : styles.here}>
        <KeepsakeCollection {...collection} waits={waits} notice={isSent ? null : notice} onOpen={open} />
      </View>
      {editing ? (
        <KeepsakeEditor
          shelf={shelf}
          item={editing === 'new' ? null : editing}
          refused={editing !== 'new' && collection.refused.includes(editing.id)}
          onClose={() => setEditing(null)}
          onDone={(outcome) => {
            setNotice(outcome);
            setEditing(null);
            collection.reload();
          }}
        />
      ) : null}
    </>
  );
});

const styles = StyleSheet.create({ here: { flex: 1 }, away: { display: 'none' } });
