import { randomUuid } from '@/src/platform/encryption';
import { createEncryptedStorage } from '@/src/vault/ownerDocument';
import { createObservationStore } from './observationStore';

export const forecastObservations = createObservationStore({
  ...createEncryptedStorage('forecast-observations'),
  newId: randomUuid,
  now: () => new Date().toISOString(),
});
