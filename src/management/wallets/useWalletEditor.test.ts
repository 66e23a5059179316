import { act, renderHook } from '@testing-library/react-native';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { anAccount } from '@/testing/records';
import { useWalletEditor } from './useWalletEditor';

const mockRouter = { canGoBack: () => true, back: jest.fn() };
const mockNavigation = { isFocused: jest.fn() };
jest.mock('expo-router', () => ({ useRouter: () => mockRouter, useNavigation: () => mockNavigation }));
const mockUpdate = jest.fn(async (..._edit: unknown[]) => {});
jest.mock('@/src/sync/AccountsProvider', () => ({ useAccounts: () => ({ update: mockUpdate }) }));

test('saving a wallet never closes another screen', async () => {
  const { result } = await renderHook(() => useWalletEditor(anAccount()), { wrapper: AppAppearanceProvider });
  mockNavigation.isFocused.mockReturnValue(false);
  await act(() => result.current.save());
  expect(mockUpdate).toHaveBeenCalledTimes(1);
  expect(mockRouter.back).not.toHaveBeenCalled();

  mockNavigation.isFocused.mockReturnValue(true);
  await act(() => result.current.save());
  expect(mockRouter.back).toHaveBeenCalledTimes(1);
});

test("doesn't overwrite changes to a wallet from another device", async () => {
  mockUpdate.mockClear();
  const { result, rerender } = await renderHook(useWalletEditor, {
    initialProps: anAccount({ version: 3 }),
    wrapper: AppAppearanceProvider,
  });
  await rerender(anAccount({ version: 4, name: 'Tên mới ở máy kia' }));
  await act(() => result.current.save());
  expect(mockUpdate).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ expectedVersion: 3, name: anAccount().name }),
  );
});
