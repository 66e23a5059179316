import { randomUuid } from '@/src/platform/sealing';
import { sealedStorage } from '@/src/vault/ownerDocument';
import { createObservationStore } from './observationStore';

export const forecastObservations = createObservationStore({
  ...sealedStorage('forecast-observations'),
  newId: randomUuid,
  now: () => new Date().toISOString(),
});
