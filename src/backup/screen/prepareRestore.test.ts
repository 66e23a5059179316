import { listKeepsakes, saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { emptyGuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { aKeepsake } from '@/testing/records';
import { lanId } from '@/testing/WithAuth';
import { sealBackupEnvelope } from '../envelope/backupEnvelope';
import { prepareDeviceRestore } from './prepareRestore';

const password = 'mười hai chữ';
const accountKeepsake = aKeepsake({ id: 'phone', userId: lanId, title: 'Điện thoại' });
const { userId, photoUri, mediaPath, ...inBackup } = accountKeepsake;

test('restores an account backup on a device without an account', async () => {
  const emptyLists = { budgets: [], bills: [], subscriptions: [], closedMonths: [], customCategories: [] };
  const profile = { version: 2, name: 'Lan', onboarded: false, hideBalance: false, preferences: {} };
  const data = { ...profile, ...emptyLists, wallets: [], entries: [], keepsakes: [inBackup] };
  const [salt, nonce] = [new Uint8Array(32), new Uint8Array(12)];
  const text = await sealBackupEnvelope('tandry-backup-v1', { data, media: {} }, password, salt, nonce);

  await saveKeepsake(accountKeepsake);
  const replace = jest.fn();
  const file = { name: 'lan.tandry', text: text.join(''), isEncrypted: true };
  await (await prepareDeviceRestore(file, password, emptyGuestFinance(), replace)).restore();
  // Without an account, the app must not show the onboarding.
  expect(replace.mock.lastCall[0].profile).toMatchObject({ displayName: 'Lan', onboardingCompleted: true });
  expect(await listKeepsakes(guestOwnerId)).toMatchObject([{ title: 'Điện thoại' }]);
  await saveKeepsake({ ...accountKeepsake, title: 'Điện thoại cũ' });
  expect(await listKeepsakes(lanId)).toMatchObject([{ id: 'phone', title: 'Điện thoại cũ' }]);
});
