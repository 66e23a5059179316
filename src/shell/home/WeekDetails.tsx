import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { activeWallets } from '@/src/ledger/activeWallets';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { WeeklyDayBars } from './WeeklyDays';
import { compareWithPreviousWeek, type WeeklyRhythm } from './weeklyRhythm';

interface WeekDetailsProps {
  weekExpenses: WeeklyRhythm;
  currency: string;
  formatAmount: (amount: number) => string;
}

/** Shows this week's expenses for each day, and a suggestion to save money. */
export function WeekDetails({ weekExpenses, currency, formatAmount }: WeekDetailsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const router = useRouter();
  const [pickedDay, setPickedDay] = useState<string | null>(null);

  const { days, today } = weekExpenses;
  const selectableDays = days.filter(({ expense }) => expense !== null);
  const selectedDay =
    selectableDays.find(({ day }) => day === pickedDay) ?? selectableDays.find(({ day }) => day === today)!;
  const dayText = [
    formatCalendarDate(selectedDay.day, language),
    formatAmount(selectedDay.expense ?? 0),
  ].join(' · ');

  return (
    <>
      <WeekComparisonChip
        expenseDifference={compareWithPreviousWeek(weekExpenses)}
        formatAmount={formatAmount}
      />
      <WeeklyDayBars
        days={days}
        selected={selectedDay.day}
        onSelect={setPickedDay}
        label={({ day, expense }) =>
          t('rhythmDay', {
            day: formatCalendarDate(day, language),
            amount: expense === null ? '—' : formatAmount(expense),
          })
        }
      />
      <AccessiblePressable
        onPress={() =>
          router.push({
            pathname: routes.transactions,
            params: { day: selectedDay.day, kind: 'expense', currency },
          })
        }
        style={styles.day}
      >
        <TandryText style={styles.dayText}>{dayText}</TandryText>
        <AppIcon name="chevron-right" size={16} />
      </AccessiblePressable>
      {selectedDay.refunds ? (
        <TandryText style={styles.caption}>
          {t('rhythmRefund', { amount: formatAmount(selectedDay.refunds) })}
        </TandryText>
      ) : null}
      <SavingsSuggestion currency={currency} />
      {selectedDay.previousExpense === null ? null : (
        <TandryText style={styles.caption}>{t('rhythmComparisonNote')}</TandryText>
      )}
    </>
  );
}

function WeekComparisonChip({
  expenseDifference,
  formatAmount,
}: {
  expenseDifference: number | null;
  formatAmount: (amount: number) => string;
}) {
  const { t } = useTranslation('overview');
  if (expenseDifference === null) return null;
  if (expenseDifference === 0) return <Chip label={t('rhythmWeekEqual')} />;
  const [key, tone] =
    expenseDifference < 0
      ? (['rhythmWeekLower', 'success'] as const)
      : (['rhythmWeekHigher', 'warning'] as const);
  return <Chip tone={tone} label={t(key, { amount: formatAmount(Math.abs(expenseDifference)) })} />;
}

/** Suggests that the user moves money to another wallet, or creates one. */
function SavingsSuggestion({ currency }: { currency: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  const router = useRouter();
  const { accounts } = useAccounts();
  const wallets = activeWallets(accounts).filter(({ currencyCode }) => currencyCode === currency);
  const canTransfer = wallets.length > 1;
  const openSuggestion = () => {
    if (canTransfer) router.push({ pathname: routes.newTransfer, params: { currency } });
    else router.push(routes.newAccount);
  };
  return (
    <View style={styles.savingsPrompt}>
      <View style={styles.tile}>
        <AppIcon name="creation" size={20} color={colors.primary} />
      </View>
      <View style={styles.textColumn}>
        <TandryText style={styles.title}>{t('rhythmSave')}</TandryText>
        <TandryText style={styles.caption}>
          {t(canTransfer ? 'rhythmSaveBody' : 'rhythmSaveSetup')}
        </TandryText>
      </View>
      <AccessiblePressable onPress={openSuggestion} style={styles.button}>
        <TandryText style={styles.buttonLabel}>{t('rhythmSave')}</TandryText>
      </AccessiblePressable>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    // The area that reacts to touches is larger than the text.
    day: {
      flexDirection: 'row',
      alignItems: 'center',
      alignSelf: 'flex-start',
      gap: 4,
      marginVertical: -10,
    },
    dayText: { ...figmaType.captionStrong, color: colors.text },
    savingsPrompt: {
      flexDirection: 'row',
      // If the text is long, the button moves to the next line.
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 12,
      padding: 14,
      borderRadius: figmaRadii.card,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.border,
    },
    tile: {
      width: 40,
      height: 40,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.pocketCoral,
    },
    textColumn: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    button: {
      minHeight: 40,
      marginLeft: 'auto',
      justifyContent: 'center',
      paddingHorizontal: 16,
      borderRadius: figmaRadii.pill,
      backgroundColor: colors.primary,
    },
    buttonLabel: { ...figmaType.button, color: colors.onPrimary },
  });
