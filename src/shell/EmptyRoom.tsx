import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';

/** What a path shows until its room is furnished. */
export function EmptyRoom() {
  const router = useRouter();
  return (
    <View style={styles.room}>
      <Text accessibilityRole="header" style={styles.title}>Mục này chưa có trong bản dùng thử.</Text>
      <Pressable accessibilityRole="button" onPress={() => router.replace('/')} style={styles.button}>
        <Text style={styles.action}>Về trang chủ</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 24 },
  title: { fontSize: 17, textAlign: 'center' },
  button: { minHeight: 48, justifyContent: 'center', paddingHorizontal: 24 },
  action: { fontSize: 16, fontWeight: '700' },
});
