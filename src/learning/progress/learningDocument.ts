import { forKnownOwners, type OwnerStorage, ownerDocument } from '@/src/vault/ownerDocument';

/** An owner's document of the learning room. */
export const learningDocument = <Document>(
  storage: OwnerStorage,
  check: (stored: unknown, owner: string) => Document,
) => ownerDocument(forKnownOwners(storage, 'Invalid learning owner'), check);
