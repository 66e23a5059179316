import type { Transaction } from '@/src/ledger/records';
import type { MutationPayload } from '../queue/queuedMutation';

const fields = ['title', 'amount', 'accountId', 'categoryId', 'occurredAt', 'note'] as const;

export type MergeField = (typeof fields)[number];
export type MergeChoices = Partial<Record<MergeField, 'local' | 'server'>>;

interface MergeRow {
  key: MergeField;
  local: unknown;
  server: Transaction[MergeField];
}

/** What a refused edit wanted to change, beside what the server has now. Fails when the two cannot be compared. */
export function transactionMergeFields({ id, request }: MutationPayload, server: Transaction): MergeRow[] {
  if (id !== server.id) throw new Error('Mismatched conflict entity.');
  if (server.deletedAt) throw new Error('Transaction is archived.');
  if (!Number.isSafeInteger(server.version) || server.version < 1) throw new Error('Invalid server version.');
  if (typeof request !== 'object' || request === null || Array.isArray(request)) {
    throw new Error('Unsupported conflict request.');
  }
  const known: readonly string[] = ['expectedVersion', ...fields];
  if (Object.keys(request).some((key) => !known.includes(key)))
    throw new Error('Unsupported conflict field.');

  const edit = request as Record<string, unknown>;
  return fields
    .filter((key) => Object.hasOwn(edit, key))
    .map((key) => ({ key, local: edit[key], server: server[key] }));
}

/** Where both say the same there is nothing to choose. */
export const firstChoices = (payload: MutationPayload, server: Transaction): MergeChoices =>
  Object.fromEntries(
    transactionMergeFields(payload, server)
      .filter((row) => row.local === row.server)
      .map(({ key }) => [key, 'server']),
  );

/** The edit as it goes out again: only what the person chose from this device, made on the server's version of now. */
export function buildTransactionMerge(payload: MutationPayload, server: Transaction, choices: MergeChoices) {
  const request: Record<string, unknown> = { expectedVersion: server.version };
  for (const { key, local } of transactionMergeFields(payload, server)) {
    const choice = choices[key];
    if (!choice) throw new Error('Each field needs an explicit choice.');
    if (choice === 'server') continue;
    if (!fits[key](local)) throw new Error(`Invalid merge ${key}.`);
    request[key] = local;
  }
  if (Object.keys(request).length === 1) throw new Error('No local changes selected; keep server instead.');
  return { id: server.id, request };
}

const isText = (value: unknown): value is string => typeof value === 'string';

const fits: Record<MergeField, (value: unknown) => boolean> = {
  title: (value) => isText(value) && value.trim() !== '',
  amount: (value) => Number.isSafeInteger(value) && (value as number) > 0,
  accountId: isText,
  categoryId: (value) => value === null || (isText(value) && value !== ''),
  occurredAt: (value) => isText(value) && !Number.isNaN(Date.parse(value)),
  note: isText,
};
