/*
 * Keeps the chosen currency and the typed purchase, passes both to `useMonthForecast`, and draws
 * the result. The hook returns the forecast with and without the purchase, and the texts are built
 * from the same state. Loading, errors, missing access and too little history each end in a
 * placeholder, so the sections below them receive only a ready forecast.
 */
import { useCallback, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { ForecastLayout } from './ForecastLayout';
import {
  ForecastDisabled,
  ForecastError,
  ForecastLoading,
  ForecastSignIn,
  MoreRecordsNeeded,
} from './ForecastPlaceholders';
import {
  ChartCard,
  ForecastFooter,
  ForecastHero,
  ForecastTiles,
  RiskNotice,
  SpendingCard,
} from './ForecastSections';
import { PurchaseCard } from './PurchaseCard';
import { parseScenarioAmount } from './parseScenarioAmount';
import { useForecastTexts } from './useForecastTexts';
import { useMonthForecast } from './useMonthForecast';

/** Shows the expected balance at the end of the month, and how a purchase would change it. */
export function ForecastScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const scrollView = useRef<ScrollView>(null);
  // The ref is read when the function is called, so the callback can stay the same between renders
  // and does nothing while no scroll view is mounted.
  const scrollTo = useCallback((y: number) => scrollView.current?.scrollTo({ y, animated: true }), []);
  // The raw text is stored here and not in `PurchaseCard`, because the hook needs the parsed
  // amount and the text must outlive the card when a placeholder replaces it.
  const [purchase, setPurchase] = useState('');
  // Stays undefined until the user picks a currency. The picker marks the `currency` that the hook
  // returns, so a chip can be checked before any choice.
  const [selectedCurrency, setSelectedCurrency] = useState<string>();
  const forecastState = useMonthForecast({
    currency: selectedCurrency,
    purchase: parseScenarioAmount(purchase) ?? undefined,
  });
  const { settings, access, forecast, scenario, currency, currencies, hidden } = forecastState;
  const texts = useForecastTexts(forecastState);
  const { t } = texts;

  // The order matters: loading comes before errors, and a settings error comes before `access`, so
  // a failed load offers a retry and not a sign-in. All hooks must stay above these returns,
  // because React needs the same hook calls on every render.
  if (forecastState.initialLoading) return <ForecastLoading />;
  if (forecastState.settingsError) return <ForecastError onRetry={forecastState.retry} />;
  if (access === 'hidden') return <ForecastDisabled />;
  if (access === 'signIn') return <ForecastSignIn />;
  if (!forecast) return <ForecastError onRetry={forecastState.retry} />;

  const selectCurrency = (code: string) => {
    setSelectedCurrency(code);
    // An amount typed for one currency has no meaning in another: 5000 in VND must not become 5000
    // in USD.
    setPurchase('');
  };
  const currencyPicker =
    currencies.length > 1 ? (
      <View accessibilityRole="radiogroup" accessibilityLabel={t('currency')} style={styles.currencies}>
        {currencies.map((code) => (
          <ChoiceChip
            key={code}
            label={code}
            checked={code === currency}
            onPress={() => selectCurrency(code)}
          />
        ))}
      </View>
    ) : null;
  // The picker is also passed to this placeholder. Without it, a user who picks a currency with
  // too few records could not switch back.
  if (forecast.status !== 'ready') {
    return (
      <MoreRecordsNeeded missingHistory={forecast} texts={texts}>
        {currencyPicker}
      </MoreRecordsNeeded>
    );
  }

  const sectionProps = { forecast, texts };
  return (
    <ForecastLayout ref={scrollView}>
      <TandryText style={styles.caption}>{t('screenSubtitle')}</TandryText>
      {currencyPicker}
      <ForecastHero {...sectionProps} />
      <RiskNotice {...sectionProps} />
      <ChartCard {...sectionProps} scenario={scenario} hidden={hidden} />
      <ForecastTiles {...sectionProps} />
      <SpendingCard {...sectionProps} />
      {settings.scenario ? (
        <PurchaseCard
          text={purchase}
          onChange={setPurchase}
          currency={currency}
          scenario={scenario}
          texts={texts}
          scrollTo={scrollTo}
        />
      ) : null}
      <ForecastFooter {...sectionProps} />
    </ForecastLayout>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    currencies: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  });
