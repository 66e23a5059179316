import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { LazyScreen } from '@/src/shell/LazyScreen';

const load = async () => (await import('@/src/planning/cashflow/lazyBundle')).WeeklyStoryScreen;

export default function WeeklyStoryPreview() {
  return featureFlags.cashflowCloud ? (
    <LazyScreen loadScreen={load} />
  ) : (
    <Redirect href="/learning-preview" />
  );
}
