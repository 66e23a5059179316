import { Redirect } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { routes } from '@/src/design/routes';
import { useOwner } from '@/src/session/useOwner';
import { LearningSession } from './LearningSession';

/** The learning screen. Redirects to the home screen if the feature is disabled or there is no owner. */
export function LearningPreview() {
  const owner = useOwner();
  if (!featureFlags.learning || !owner) return <Redirect href={routes.home} />;
  return <LearningSession key={owner} owner={owner} />;
}
