import type { Account } from '@/src/ledger/records';

/** The wallets that a transfer leaves and reaches; null until there is one to take. */
export interface TransferEnds {
  sourceId: string | null;
  destinationId: string | null;
}

/** Money goes only to wallets of its own currency. */
export function destinationsFor(sourceId: string | null, wallets: Account[]): Account[] {
  const source = wallets.find(({ id }) => id === sourceId);
  return wallets.filter((wallet) => wallet !== source && wallet.currencyCode === source?.currencyCode);
}

/**
 * Takes the first wallets that fit for what nobody has chosen. Once taken they stay, also when they are archived
 * elsewhere: money must not leave a wallet that slipped into the place of another one.
 */
export function settleEnds(
  { sourceId, destinationId }: TransferEnds,
  wallets: Account[],
  currency?: string,
): TransferEnds {
  const preferred = wallets.find(({ currencyCode }) => currencyCode === currency) ?? wallets[0];
  const source = sourceId ?? preferred?.id ?? null;
  return {
    sourceId: source,
    destinationId: destinationId ?? destinationsFor(source, wallets)[0]?.id ?? null,
  };
}
