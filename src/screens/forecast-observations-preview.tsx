import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { LazyRoom } from '@/src/shell/LazyScreen';

const load = async () => (await import('@/src/planning/cashflow/lazyBundle')).SavedForecastsScreen;

export default function ForecastObservationPreview() {
  return featureFlags.cashflowCloud ? <LazyRoom load={load} /> : <Redirect href="/" />;
}
