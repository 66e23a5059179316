import { Redirect } from 'expo-router';

export default function AdminRoute() {
  return <Redirect href="/profile" />;
}
