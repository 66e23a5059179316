/*
 * Shows a short form of the forecast on the home screen, using the same hook and texts as the full
 * screen. `HomeForecastCard` checks the state step by step and chooses one result: nothing, a
 * skeleton, a sign-in card, an explanation or the summary. Only the summary opens the full
 * forecast when pressed. `TitledCard` gives the explanations and the summary the same heading.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperCard } from '@/src/design/managementComponents';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { HistoryProgress } from './HistoryProgress';
import type { MonthForecast } from './monthForecast';
import { type ForecastTexts, useForecastTexts } from './useForecastTexts';
import { useMonthForecast } from './useMonthForecast';

/** Shows the expected balance at the end of the month, or why there is no forecast. */
export function HomeForecastCard() {
  const { styles } = useMobileStyles(makeStyles);
  // Called without options, so the hook chooses the currency itself and no planned purchase is
  // included.
  const forecastState = useMonthForecast();
  const { access, forecast, initialLoading, settingsError } = forecastState;
  const texts = useForecastTexts(forecastState);
  const { t } = texts;

  // Comes before the loading check, so a user without access to this feature doesn't see a
  // skeleton that then disappears.
  if (access === 'hidden') return null;
  // The skeleton has no text, so the busy state is what tells assistive technology that content is
  // still loading.
  if (initialLoading) {
    return (
      <View accessibilityState={{ busy: true }} aria-busy>
        <PaperCard style={styles.card}>
          <Skeleton width="60%" height={16} />
          <Skeleton width="100%" height={26} />
          <Skeleton width="80%" height={18} />
        </PaperCard>
      </View>
    );
  }
  // A settings error skips the sign-in card. If there is also no forecast, the next check shows
  // the unavailable text.
  if (access === 'signIn' && !settingsError) return <SignInCard />;
  // This covers a forecast that could not be calculated, for example because the accounts failed
  // to load or a transaction has an invalid amount. The `alert` role lets a screen reader announce
  // the text when it appears.
  if (!forecast) {
    return (
      <TitledCard>
        <TandryText accessibilityRole="alert" style={styles.caption}>
          {t('unavailable')}
        </TandryText>
      </TitledCard>
    );
  }
  // After this check, TypeScript knows that the forecast is a `MonthForecast`, which
  // `ForecastSummary` requires. Inside the block, the same object supplies the day counts for
  // `HistoryProgress`.
  if (forecast.status === 'insufficient-history') {
    return (
      <TitledCard>
        <TandryText style={styles.title}>{t('needMore')}</TandryText>
        <TandryText style={styles.caption}>
          {texts.describeMissingRecords(forecast, 'homeNeedMoreBody')}
        </TandryText>
        <HistoryProgress {...forecast} />
      </TitledCard>
    );
  }
  return <ForecastSummary forecast={forecast} texts={texts} />;
}

function ForecastSummary({ forecast, texts }: { forecast: MonthForecast; texts: ForecastTexts }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const router = useRouter();
  const { t, formatAmount } = texts;
  // Used twice: its label becomes part of the accessibility label, and the whole object is spread
  // into the chip. Both therefore always name the same status.
  const status = texts.describeStatus(forecast);
  const balanceRangeText = texts.describeRange(forecast);
  // The whole card is one button. Its accessibility label joins the action and the status, so the
  // risk is part of what the button is called.
  return (
    <AccessiblePressable
      onPress={() => router.push(routes.forecast)}
      accessibilityLabel={`${t('open')}. ${status.label}`}
      clipFeedback={false}
    >
      <TitledCard end={<AppIcon name="chevron-right" size={20} color={colors.text} />}>
        <TandryText style={styles.caption}>{t('homeAmount')}</TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          style={[styles.amount, forecast.expected < 0 && styles.negative]}
        >
          {formatAmount(forecast.expected)}
        </TandryText>
        {balanceRangeText ? <TandryText style={styles.caption}>{balanceRangeText}</TandryText> : null}
        <Chip {...status} style={styles.chip} />
      </TitledCard>
    </AccessiblePressable>
  );
}

/**
 * Needs no forecast state, so it reads its texts directly from the translator. Only the button
 * reacts to a press here, not the whole card.
 */
function SignInCard() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  const router = useRouter();
  return (
    <PaperCard style={[styles.card, styles.row]}>
      <View style={styles.iconTile}>
        <AppIcon name="account-outline" size={22} color={colors.primary} />
      </View>
      <View style={styles.texts}>
        <Overline muted={false}>{t('overline')}</Overline>
        <TandryText style={styles.title}>{t('signedOutTitle')}</TandryText>
        <TandryText style={styles.caption}>{t('signedOutBody')}</TandryText>
        <FigmaButton
          variant="text"
          size="medium"
          label={t('signIn')}
          onPress={() => router.push(routes.login)}
          style={styles.signIn}
        />
      </View>
    </PaperCard>
  );
}

/**
 * `end` is placed at the right edge of the heading row. Without it, the heading stands alone on
 * the left.
 */
function TitledCard({ children, end }: { children: ReactNode; end?: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  return (
    <PaperCard style={styles.card}>
      <View style={styles.header}>
        <Overline muted={false}>{t('overline')}</Overline>
        {end}
      </View>
      {children}
    </PaperCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 6, paddingVertical: 16, paddingHorizontal: 16 },
    header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    caption: { ...figmaType.bodySmall, color: colors.muted },
    amount: { ...figmaType.amountLarge, color: colors.text, fontVariant: ['tabular-nums'] },
    negative: { color: colors.expense },
    chip: { marginTop: 4 },

    row: { flexDirection: 'row', gap: 12 },
    iconTile: {
      width: 44,
      height: 44,
      borderRadius: 22,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.selectedSurface,
    },
    texts: { flex: 1, gap: 4 },
    signIn: { alignSelf: 'flex-start', paddingHorizontal: 0 },
  });
