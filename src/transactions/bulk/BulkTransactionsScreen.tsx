import { useDeferredValue, useMemo, useState } from 'react';
import { type ListRenderItem, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { columnMargin } from '@/src/design/columnWidth';
import { FigmaButton } from '@/src/design/FigmaButton';
import { figmaShadow } from '@/src/design/figmaShadow';
import { lettersAreLarge } from '@/src/design/largeLetters';
import type { MobileColors } from '@/src/design/palettes';
import { TandryList } from '@/src/design/TandryList';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType, paperSpace } from '@/src/design/tokens';
import { useBackHeld } from '@/src/design/useBackHeld';
import { forOwners } from '@/src/session/forOwners';
import { LoadFailure } from '@/src/sync/LoadFailure';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useTimeZone } from '@/src/sync/useTimeZone';
import { ChildBar, ErrorLine } from '../flowKit';
import { groupByDay } from '../list/dayGroups';
import { type DayLine, dayLines } from '../list/dayLines';
import { SpendingSkeleton } from '../list/SpendingStates';
import { useLookups } from '../list/useLookups';
import { CategoryPickerSheet, categoryOptions } from '../pickerSheets';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';
import { TickRow } from './TickRow';
import { useBulkEdit } from './useBulkEdit';

/** Thirty entries into one category, or away. */
export const BulkTransactionsScreen = forOwners(function BulkTransactionsScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const timeZone = useTimeZone();
  const { width } = useWindowDimensions();
  const below = Math.max(16, useSafeAreaInsets().bottom);
  const { loading, known, error, refresh } = useTransactions();
  const { wallets, currencies, categoriesById } = useLookups();
  const bulk = useBulkEdit();
  const { ticked, toggle, suitable, selected, notice, busy } = bulk;
  const [choosing, setChoosing] = useState(false);
  useBackHeld(busy);

  // Each change of a long run gives a new list: the rows follow when there is time.
  const rows = useDeferredValue(bulk.rows);
  const lines = useMemo(
    () => dayLines(groupByDay(rows, timeZone, language), null),
    [rows, timeZone, language],
  );

  const resting = busy || selected === 0;
  const choose = () => {
    if (suitable.length > 0) setChoosing(true);
    // Nothing fits income and expenses alike.
    else bulk.setNotice('Chưa có danh mục phù hợp.');
  };
  const drawLine: ListRenderItem<DayLine> = ({ item: { row, heading, last } }) => (
    <TickRow
      row={row}
      wallet={wallets.get(row.accountId)}
      category={categoriesById.get(row.categoryId ?? '')}
      heading={heading}
      last={last}
      currency="VND"
      currencies={currencies}
      checked={ticked.has(row.id)}
      disabled={busy}
      onToggle={toggle}
    />
  );
  return (
    <>
      <TandryList
        data={lines}
        keyExtractor={({ row }) => row.id}
        renderItem={drawLine}
        // How many are chosen, and how far a run has come, stays in view.
        stickyHeaderIndices={[0]}
        ListHeaderComponent={
          <View style={styles.header}>
            <ChildBar
              closeIcon
              title={copy('selectedN', { count: selected })}
              backDisabled={busy}
              action={
                <FigmaButton
                  variant="text"
                  size="medium"
                  label={copy(bulk.allTicked ? 'clearSelect' : 'selectAll')}
                  disabled={busy || bulk.rows.length === 0}
                  onPress={bulk.toggleAll}
                />
              }
            />
            {notice ? (
              <TandryText accessibilityLiveRegion={busy ? 'none' : 'polite'} style={styles.notice}>
                {tx(notice)}
              </TandryText>
            ) : null}
          </View>
        }
        ListEmptyComponent={
          loading || bulk.rows.length > 0 ? (
            <SpendingSkeleton />
          ) : known ? (
            <ErrorLine>{tx('Tạo khoản thu hoặc chi trước khi chỉnh sửa hàng loạt.')}</ErrorLine>
          ) : (
            <LoadFailure error={error} hasData={false} onRetry={() => void refresh()} />
          )
        }
        ListFooterComponent={<View style={lettersAreLarge() ? styles.underHighBar : styles.underBar} />}
      />
      <View style={[styles.place, { paddingBottom: below, paddingHorizontal: columnMargin(width) }]}>
        <View style={[styles.ground, { height: below + 30 }]} />
        <View style={styles.bar}>
          <FigmaButton
            variant="outline"
            size="medium"
            label={copy('changeCategory')}
            disabled={resting}
            onPress={choose}
          />
          <AccessiblePressable disabled={resting} onPress={bulk.archiveSelection} style={styles.archive}>
            <TandryText style={[styles.archiveLabel, resting && styles.resting]}>
              {copy('archiveShort')}
            </TandryText>
          </AccessiblePressable>
        </View>
      </View>
      <CategoryPickerSheet
        title={copy('categoryPickTitle')}
        searchPlaceholder={copy('categorySearch')}
        closeLabel={copy('close')}
        visible={choosing}
        options={categoryOptions(suitable, colors)}
        onSelect={(categoryId) => {
          setChoosing(false);
          void bulk.changeCategory(categoryId);
        }}
        onClose={() => setChoosing(false)}
      />
    </>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    header: {
      gap: 8,
      marginHorizontal: -paperSpace.screen,
      paddingHorizontal: paperSpace.screen,
      paddingVertical: 8,
      backgroundColor: colors.canvas,
    },
    notice: { ...figmaType.bodySmall, color: colors.text },
    underBar: { height: 86 },
    // Its two buttons lie one below the other.
    underHighBar: { height: 166 },
    place: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'box-none' },
    // What scrolls behind the bar doesn't come out again below it.
    ground: {
      position: 'absolute',
      left: 0,
      right: 0,
      bottom: 0,
      backgroundColor: colors.canvas,
      pointerEvents: 'none',
    },
    bar: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'space-between',
      padding: 10,
      borderRadius: figmaRadii.dock,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
      ...figmaShadow('dock'),
    },
    archive: { justifyContent: 'center', paddingHorizontal: 16 },
    archiveLabel: { ...figmaType.button, color: colors.expense },
    resting: { opacity: 0.5 },
  });
