import { useEffect } from 'react';
import { featureFlags } from '@/src/config/featureFlags';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';

/** Keeps the server's records of a person's learning in step, once a session. It draws nothing. */
export function LearningSync() {
  const { session } = useAuth();
  useEffect(() => {
    const api = tandryApi;
    if (!featureFlags.learningCloud || !session || !api) return;
    // This runs at every start, and the lessons come along with their stores.
    import('../learningBundle').then(({ syncLearning }) => syncLearning(api, session)).catch(() => {});
  }, [session]);
  return null;
}
