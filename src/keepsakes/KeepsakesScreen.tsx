import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { requireOwner } from '@/src/session/requireOwner';
import { KeepsakeCollection } from './KeepsakeCollection';
import { KeepsakeEditor } from './KeepsakeEditor';
import type { Keepsake } from './keepsake';
import { useKeepsakeRepository } from './keepsakeRepository';
import { pendingSyncMessage } from './useKeepsakeEditor';
import { useKeepsakes } from './useKeepsakes';
import { usePendingKeepsakeCount } from './usePendingKeepsakeCount';

/** Lists the user's keepsakes: purchased items with photos and warranty dates. */
export const KeepsakesScreen = requireOwner(function KeepsakesScreen() {
  const repository = useKeepsakeRepository();
  const keepsakesState = useKeepsakes(repository);
  const [editing, setEditing] = useState<Keepsake | 'new' | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  // True if some keepsakes haven't been sent to the server yet.
  const hasPendingKeepsakes = usePendingKeepsakeCount() > 0;
  const isNoticeOutdated = !hasPendingKeepsakes && notice === pendingSyncMessage;
  const openEditor = (item: Keepsake | 'new') => {
    setNotice(null);
    setEditing(item);
  };

  return (
    <>
      {/* The list is only hidden, so that it keeps its scroll position. */}
      <View style={editing ? styles.hidden : styles.visible}>
        <KeepsakeCollection
          {...keepsakesState}
          hasPendingKeepsakes={hasPendingKeepsakes}
          notice={isNoticeOutdated ? null : notice}
          onOpen={openEditor}
        />
      </View>
      {editing ? (
        <KeepsakeEditor
          repository={repository}
          item={editing === 'new' ? null : editing}
          isRejected={editing !== 'new' && keepsakesState.rejectedIds.includes(editing.id)}
          onClose={() => setEditing(null)}
          onDone={(newNotice) => {
            setNotice(newNotice);
            setEditing(null);
            keepsakesState.reload();
          }}
        />
      ) : null}
    </>
  );
});

const styles = StyleSheet.create({ visible: { flex: 1 }, hidden: { display: 'none' } });
