import { act, renderHook } from '@testing-library/react-native';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { anAccount } from '@/testing/records';
import { useWalletEditor } from './useWalletEditor';

const mockRouter = { canGoBack: () => true, back: jest.fn() };
const mockNavigation = { isFocused: jest.fn() };
jest.mock('expo-router', () => ({ useRouter: () => mockRouter, useNavigation: () => mockNavigation }));
const mockUpdate = jest.fn(async () => {});
jest.mock('@/src/sync/AccountsProvider', () => ({ useAccounts: () => ({ update: mockUpdate }) }));

test('a wallet that is saved at last does not close the transfer that somebody has begun meanwhile', async () => {
  const { result } = await renderHook(() => useWalletEditor(anAccount()), { wrapper: AppAppearanceProvider });
  mockNavigation.isFocused.mockReturnValue(false);
  await act(() => result.current.save());
  expect(mockUpdate).toHaveBeenCalledTimes(1);
  expect(mockRouter.back).not.toHaveBeenCalled();

  mockNavigation.isFocused.mockReturnValue(true);
  await act(() => result.current.save());
  expect(mockRouter.back).toHaveBeenCalledTimes(1);
});
