import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { LazyRoom } from '@/src/shell/LazyRoom';

const load = async () => (await import('@/src/planning/cashflow/rooms')).WeeklyStoryScreen;

export default function WeeklyStoryPreview() {
  return featureFlags.cashflowCloud ? <LazyRoom load={load} /> : <Redirect href="/learning-preview" />;
}
