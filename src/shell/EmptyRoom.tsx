import { useRouter } from 'expo-router';
import { FigmaButton } from '@/src/design/FigmaButton';
import { GateScreen } from './gates/GateScreen';

/** What a path shows until its room is furnished. */
export function EmptyRoom() {
  const router = useRouter();
  return (
    <GateScreen
      art="home"
      title="Mục này chưa có trong bản dùng thử."
      body="Những phần khác của TanDry đã sẵn sàng."
    >
      <FigmaButton variant="outline" label="Về trang chủ" onPress={() => router.replace('/')} />
    </GateScreen>
  );
}
