import { Redirect } from 'expo-router';

export default function CashflowPreviewRoute() {
  return <Redirect href="/" />;
}
