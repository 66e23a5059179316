import { useEffect } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';

/** Syncs the learning progress with the server once per session. Renders nothing. */
export function LearningSync() {
  const { session } = useAuth();
  useEffect(() => {
    const api = tandryApi;
    if (!featureFlags.learningCloud || !session || !api) return;
    // Loads the lessons only when they are needed, so that the app starts faster.
    import('../learningBundle').then(({ syncLearning }) => syncLearning(api, session)).catch(() => {});
  }, [session]);
  return null;
}
