import { useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme } from '@/src/design/appearance';
import { ConnectionNotice } from '@/src/design/ConnectionNotice';
import { categoryTile } from '@/src/design/categoryTile';
import { FigmaButton } from '@/src/design/FigmaButton';
import { IconButton } from '@/src/design/IconButton';
import {
  ChevronRow,
  FieldDivider,
  FieldOverline,
  ManagementEmpty,
  PaperCard,
  Segmented,
} from '@/src/design/managementComponents';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { formatMoney } from '@/src/i18n/format';
import { getActiveCategories } from '@/src/ledger/activeCategories';
import { requireOwner } from '@/src/session/requireOwner';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useManagementCopy, useMgmtCopy } from '../managementCopy';
import { type RankedCategory, rankCategories } from './rankCategories';

type Tab = 'expense' | 'income';

export const CategoriesScreen = requireOwner(function CategoriesScreen() {
  const managementTexts = useMgmtCopy();
  const t = useManagementCopy();
  const router = useRouter();
  const { accounts } = useAccounts();
  const { categories, transactions, loading, error, refresh } = useTransactions();
  const [tab, setTab] = useState<Tab>('expense');
  const { popularCategories, otherCategories } = useMemo(
    () => rankCategories(categories, transactions, accounts, tab),
    [categories, transactions, accounts, tab],
  );

  const openNewCategoryForm = () => router.push(routes.newCategory);
  return (
    <TandryScreen>
      <TopAppBar
        title={managementTexts.categories}
        action={
          <IconButton
            icon="plus"
            label={t('Thêm danh mục')}
            variant="surface"
            onPress={openNewCategoryForm}
          />
        }
      />
      <View style={styles.column}>
        <Segmented
          options={[
            { value: 'expense', label: managementTexts.expense },
            { value: 'income', label: managementTexts.income },
          ]}
          value={tab}
          onChange={setTab}
        />
        {getActiveCategories(categories).length > 0 ? (
          <>
            <CategorySection title={managementTexts.popular} rankedCategories={popularCategories} tab={tab} />
            <CategorySection title={managementTexts.other} rankedCategories={otherCategories} tab={tab} />
          </>
        ) : loading ? null : error ? (
          <ConnectionNotice hasData={false} onRetry={() => void refresh()} />
        ) : (
          <ManagementEmpty
            art="empty"
            title={t('Chưa có danh mục')}
            body={t('Thêm danh mục đầu tiên để phân loại giao dịch.')}
            action={
              <FigmaButton fullWidth icon="plus" label={t('Tạo danh mục')} onPress={openNewCategoryForm} />
            }
          />
        )}
      </View>
    </TandryScreen>
  );
});

function CategorySection({
  title,
  rankedCategories,
  tab,
}: {
  title: string;
  rankedCategories: RankedCategory[];
  tab: Tab;
}) {
  const { colors, language } = useAppTheme();
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  if (rankedCategories.length === 0) return null;

  const describeCategoryUsage = ({ category, transactionCount, totalInVnd }: RankedCategory) => {
    if (transactionCount === 0) return category.custom ? managementTexts.mine : managementTexts.defaultCat;
    const transactionCountText = `${transactionCount} ${transactionCount === 1 ? managementTexts.item : managementTexts.items}`;
    return totalInVnd > 0
      ? `${transactionCountText} · ${formatMoney(totalInVnd, language, 'VND')}`
      : transactionCountText;
  };
  return (
    <View style={styles.section}>
      <FieldOverline>{title}</FieldOverline>
      <PaperCard>
        {rankedCategories.map((rankedCategory, index) => {
          const { id, icon, name, custom } = rankedCategory.category;
          const tile = categoryTile(icon, name, tab === 'income', colors);
          return (
            <View key={id}>
              {index > 0 ? <FieldDivider /> : null}
              <ChevronRow
                tile={<AppIcon name={tile.name} size={18} color={colors.text} />}
                tileColor={tile.color}
                title={name}
                meta={describeCategoryUsage(rankedCategory)}
                disabled={!custom}
                onPress={() => router.navigate(routes.category(id))}
              />
            </View>
          );
        })}
      </PaperCard>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 20 },
  section: { gap: 10 },
});
