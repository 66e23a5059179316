import { listKeepsakes, saveKeepsake } from '@/src/keepsakes/keepsakeStore';
import { emptyGuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { aKeepsake } from '@/testing/records';
import { lanId } from '@/testing/WithAuth';
import { sealBackupEnvelope } from '../envelope/backupEnvelope';
import { prepareDeviceRestore } from './prepareRestore';

const password = 'mười hai chữ';
const inAccount = aKeepsake({ id: 'phone', userId: lanId, title: 'Điện thoại' });
const { userId, photoUri, mediaPath, ...inBackup } = inAccount;

test('the keepsakes of an account come to the device, and can still be changed in the account', async () => {
  const none = { budgets: [], bills: [], subscriptions: [], closedMonths: [], customCategories: [] };
  const profile = { version: 2, name: 'Lan', onboarded: false, hideBalance: false, preferences: {} };
  const data = { ...profile, ...none, wallets: [], entries: [], keepsakes: [inBackup] };
  const [salt, nonce] = [new Uint8Array(32), new Uint8Array(12)];
  const text = await sealBackupEnvelope('tandry-backup-v1', { data, media: {} }, password, salt, nonce);

  await saveKeepsake(inAccount);
  const replace = jest.fn();
  const file = { name: 'lan.tandry', text: text.join(''), isSealed: true };
  await (await prepareDeviceRestore(file, password, emptyGuestFinance(), replace)).restore();
  // Without an account, nobody gets past the first steps.
  expect(replace.mock.lastCall[0].profile).toMatchObject({ displayName: 'Lan', onboardingCompleted: true });
  expect(await listKeepsakes(guestOwnerId)).toMatchObject([{ title: 'Điện thoại' }]);
  await saveKeepsake({ ...inAccount, title: 'Điện thoại cũ' });
  expect(await listKeepsakes(lanId)).toMatchObject([{ id: 'phone', title: 'Điện thoại cũ' }]);
});
