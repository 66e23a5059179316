import { Redirect } from 'expo-router';

export default function ForecastObservationsPreviewRoute() {
  return <Redirect href="/" />;
}
