import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { LazyScreen } from '@/src/shell/LazyScreen';

const load = async () => (await import('@/src/planning/cashflow/lazyBundle')).SavedForecastsScreen;

export default function ForecastObservationPreview() {
  return featureFlags.cashflowCloud ? <LazyScreen loadScreen={load} /> : <Redirect href="/" />;
}
