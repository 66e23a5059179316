import { screen } from '@testing-library/react-native';
import { aCategory } from '@/testing/records';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { EditCategoryScreen } from './EditCategoryScreen';

jest.mock('expo-router', () => ({
  useRouter: () => ({}),
  usePathname: () => '/categories/music',
  useLocalSearchParams: () => ({ id: 'music' }),
}));
const mockData = { categories: [aCategory({ id: 'music', custom: false })], loading: true };
jest.mock('@/src/sync/TransactionsProvider', () => ({ useTransactions: () => mockData }));

const createScreen = () => (
  <WithAuth localMode>
    <EditCategoryScreen />
  </WithAuth>
);

test('shows no error while the categories are loading', async () => {
  const { rerender } = await renderScreen(createScreen());
  screen.getByLabelText('Đang tải danh mục');
  mockData.loading = false;
  await rerender(createScreen());
  screen.getByText('Không tìm thấy danh mục tùy chỉnh.');
  mockData.categories = [aCategory({ id: 'music', name: 'Học đàn' })];
  await rerender(createScreen());
  screen.getByDisplayValue('Học đàn');
});
