/*
 * Lets a signed-in user pick a currency and passes it, with the user's id, to the card that shows
 * the story. The currency lives only in this screen's state, so it starts again at VND on each
 * mount.
 */
import { Redirect } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { routes } from '@/src/design/routes';
import { Surface } from '@/src/design/Surface';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '@/src/session/useAuth';
import { CurrencyField } from './components';
import { LedgerFactsCard } from './LedgerFactsCard';

/** Shows the weekly summary of income and expenses. Only for signed-in users. */
export function WeeklyStoryScreen() {
  const { t } = useTranslation('cashflow');
  const { session, localMode } = useAuth();
  const [currency, setCurrency] = useState('VND');
  // Comes after the hooks to keep their order stable. Below this line the session is not null, so
  // its user id can be read.
  if (!session) return <Redirect href={localMode ? routes.learning : routes.login} />;
  return (
    <TandryScreen>
      <TopAppBar title={t('storyTitle')} />
      <View style={styles.column}>
        <Surface>
          <CurrencyField value={currency} onChange={setCurrency} />
        </Surface>
        <LedgerFactsCard storyOnly owner={session.user.id} currency={currency} onInvalidate={doNothing} />
      </View>
    </TandryScreen>
  );
}

/**
 * Defined outside the component, so the card receives the same function on every render.
 */
const doNothing = () => {};

const styles = StyleSheet.create({ column: { gap: 16 } });
