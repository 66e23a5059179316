import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { LazyRoom } from '@/src/shell/LazyScreen';

const load = async () => (await import('@/src/planning/cashflow/lazyBundle')).CashflowScreen;

export default function CashflowPreview() {
  return featureFlags.cashflowCloud ? <LazyRoom load={load} /> : <Redirect href="/" />;
}
