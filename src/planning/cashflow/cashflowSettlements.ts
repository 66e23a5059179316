import { ApiError, type TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { createEncryptedStorage } from '@/src/vault/ownerDocument';
import { createSettlementStore, SettlementMutationRejected } from './settlementStore';
import type { SettlementLink } from './settlements';

export const cashflowSettlements = createSettlementStore(createEncryptedStorage('cashflow-settlements'));

/** The sync status of the links between payments and transactions. */
export const settlementStatusSource = {
  load: cashflowSettlements.status,
  subscribe: cashflowSettlements.subscribe,
};

/** True if the server has rejected the request. */
const isRejection = (error: unknown) =>
  error instanceof ApiError &&
  error.status >= 400 &&
  error.status < 500 &&
  ![401, 408, 429].includes(error.status);

/** Returns functions that load and replace the links between payments and transactions in the cloud. */
export const createSettlementCloudAccess = (
  api: TandryApiClient,
  session: Pick<AuthSession, 'access_token'>,
  signal?: AbortSignal,
) => ({
  fetchCloud: () => api.cashflowSettlements(session.access_token, signal),
  async send(expectedRevision: number, links: SettlementLink[], key: string): Promise<unknown> {
    try {
      return await api.saveCashflowSettlements(session.access_token, expectedRevision, links, key, signal);
    } catch (error) {
      throw isRejection(error) ? new SettlementMutationRejected((error as ApiError).message) : error;
    }
  },
});
