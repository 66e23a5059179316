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
import { type WeeklyRhythm, weekComparison } from './weeklyRhythm';

interface RecordedWeekProps {
  rhythm: WeeklyRhythm;
  currency: string;
  money: (amount: number) => string;
}

/** A week in which something was recorded: its bars, one day of it, and what to do with the rest of the money. */
export function RecordedWeek({ rhythm, currency, money }: RecordedWeekProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const router = useRouter();
  const [picked, setPicked] = useState<string | null>(null);

  const { days, today } = rhythm;
  const open = days.filter(({ expense }) => expense !== null);
  const selected = open.find(({ day }) => day === picked) ?? open.find(({ day }) => day === today)!;
  const dayText = [formatCalendarDate(selected.day, language), money(selected.expense ?? 0)].join(' · ');

  return (
    <>
      <Comparison difference={weekComparison(rhythm)} money={money} />
      <WeeklyDayBars
        days={days}
        selected={selected.day}
        onSelect={setPicked}
        label={({ day, expense }) =>
          t('rhythmDay', {
            day: formatCalendarDate(day, language),
            amount: expense === null ? '—' : money(expense),
          })
        }
      />
      <AccessiblePressable
        onPress={() =>
          router.push({
            pathname: routes.transactions,
            params: { day: selected.day, kind: 'expense', currency },
          })
        }
        style={styles.day}
      >
        <TandryText style={styles.dayText}>{dayText}</TandryText>
        <AppIcon name="chevron-right" size={16} />
      </AccessiblePressable>
      {selected.refunds ? (
        <TandryText style={styles.caption}>
          {t('rhythmRefund', { amount: money(selected.refunds) })}
        </TandryText>
      ) : null}
      <SetAside currency={currency} />
      {selected.previousExpense === null ? null : (
        <TandryText style={styles.caption}>{t('rhythmComparisonNote')}</TandryText>
      )}
    </>
  );
}

function Comparison({ difference, money }: { difference: number | null; money: (amount: number) => string }) {
  const { t } = useTranslation('overview');
  if (difference === null) return null;
  if (difference === 0) return <Chip label={t('rhythmWeekEqual')} />;
  const [key, tone] =
    difference < 0 ? (['rhythmWeekLower', 'success'] as const) : (['rhythmWeekHigher', 'warning'] as const);
  return <Chip tone={tone} label={t(key, { amount: money(Math.abs(difference)) })} />;
}

/** The way to put money into a second wallet, or first to get one. */
function SetAside({ currency }: { currency: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  const router = useRouter();
  const { accounts } = useAccounts();
  const wallets = activeWallets(accounts).filter(({ currencyCode }) => currencyCode === currency);
  const ready = wallets.length > 1;
  const go = () => {
    if (ready) router.push({ pathname: routes.newTransfer, params: { currency } });
    else router.push(routes.newAccount);
  };
  return (
    <View style={styles.box}>
      <View style={styles.tile}>
        <AppIcon name="creation" size={20} color={colors.primary} />
      </View>
      <View style={styles.words}>
        <TandryText style={styles.title}>{t('rhythmSave')}</TandryText>
        <TandryText style={styles.caption}>{t(ready ? 'rhythmSaveBody' : 'rhythmSaveSetup')}</TandryText>
      </View>
      <AccessiblePressable onPress={go} style={styles.pill}>
        <TandryText style={styles.pillLabel}>{t('rhythmSave')}</TandryText>
      </AccessiblePressable>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    // Closer to its neighbours than the finger's room around it.
    day: {
      flexDirection: 'row',
      alignItems: 'center',
      alignSelf: 'flex-start',
      gap: 4,
      marginVertical: -10,
    },
    dayText: { ...figmaType.captionStrong, color: colors.text },
    box: {
      flexDirection: 'row',
      // Long words send the button to a line of its own.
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
    words: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    pill: {
      minHeight: 40,
      marginLeft: 'auto',
      justifyContent: 'center',
      paddingHorizontal: 16,
      borderRadius: figmaRadii.pill,
      backgroundColor: colors.primary,
    },
    pillLabel: { ...figmaType.button, color: colors.onPrimary },
  });
