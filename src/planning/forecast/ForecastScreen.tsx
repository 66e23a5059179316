import { useCallback, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { ForecastFrame } from './ForecastLayout';
import {
  ForecastFailure,
  ForecastInvitation,
  ForecastSwitchedOff,
  ForecastWaiting,
  MoreRecordsNeeded,
} from './ForecastPlaceholders';
import {
  ChartCard,
  ForecastFoot,
  ForecastHero,
  ForecastTiles,
  RiskNotice,
  SpendingCard,
} from './ForecastSections';
import { PurchaseCard } from './PurchaseCard';
import { parseScenarioAmount } from './parseScenarioAmount';
import { useForecastWords } from './useForecastTexts';
import { useMonthForecast } from './useMonthForecast';

/** How the month will probably end, what that stands on, and what a purchase today would do to it. */
export function ForecastScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const column = useRef<ScrollView>(null);
  const scrollTo = useCallback((y: number) => column.current?.scrollTo({ y, animated: true }), []);
  const [purchase, setPurchase] = useState('');
  const [picked, setPicked] = useState<string>();
  const state = useMonthForecast({
    currency: picked,
    purchase: parseScenarioAmount(purchase) ?? undefined,
  });
  const { settings, access, forecast, scenario, currency, currencies, hidden } = state;
  const words = useForecastWords(state);
  const { t } = words;

  if (state.initialLoading) return <ForecastWaiting />;
  if (state.settingsError) return <ForecastFailure onRetry={state.retry} />;
  if (access === 'hidden') return <ForecastSwitchedOff />;
  if (access === 'signIn') return <ForecastInvitation />;
  if (!forecast) return <ForecastFailure onRetry={state.retry} />;

  const pick = (code: string) => {
    setPicked(code);
    setPurchase('');
  };
  const currencyChoice =
    currencies.length > 1 ? (
      <View accessibilityRole="radiogroup" accessibilityLabel={t('currency')} style={styles.currencies}>
        {currencies.map((code) => (
          <ChoiceChip key={code} label={code} checked={code === currency} onPress={() => pick(code)} />
        ))}
      </View>
    ) : null;
  if (forecast.status !== 'ready') {
    return (
      <MoreRecordsNeeded shortfall={forecast} words={words}>
        {currencyChoice}
      </MoreRecordsNeeded>
    );
  }

  const told = { forecast, words };
  return (
    <ForecastFrame ref={column}>
      <TandryText style={styles.caption}>{t('screenSubtitle')}</TandryText>
      {currencyChoice}
      <ForecastHero {...told} />
      <RiskNotice {...told} />
      <ChartCard {...told} scenario={scenario} hidden={hidden} />
      <ForecastTiles {...told} />
      <SpendingCard {...told} />
      {settings.scenario ? (
        <PurchaseCard
          text={purchase}
          onChange={setPurchase}
          currency={currency}
          scenario={scenario}
          words={words}
          scrollTo={scrollTo}
        />
      ) : null}
      <ForecastFoot {...told} />
    </ForecastFrame>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    currencies: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  });
