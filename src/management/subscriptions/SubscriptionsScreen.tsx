import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { IconButton } from '@/src/design/IconButton';
import { FieldOverline, ManagementEmpty, PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { useNow } from '@/src/design/useNow';
import { formatDayAndMonth } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import type { Subscription } from '@/src/ledger/records';
import { getDayAt } from '@/src/ledger/timeZoneDays';
import { requireOwner } from '@/src/session/requireOwner';
import { useAuth } from '@/src/session/useAuth';
import { LoadFailureNotice } from '@/src/sync/LoadFailureNotice';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { useSwipeToArchive } from '../confirmArchive';
import { useMgmtCopy } from '../managementCopy';
import { SubscriptionRow } from './SubscriptionRow';
import { SubscriptionTotals } from './SubscriptionTotals';
import { summarizeSubscriptions } from './summarizeSubscriptions';

/** Lists the subscriptions with their monthly total. */
export const SubscriptionsScreen = requireOwner(function SubscriptionsScreen() {
  const { t } = useTranslation('subscriptions');
  const managementTexts = useMgmtCopy();
  const router = useRouter();
  const pullRefresh = usePullRefresh();
  const subscriptionsProvider = useSubscriptions();
  const { subscriptions, loading, loaded, error, refresh } = subscriptionsProvider;
  const now = useNow(subscriptions).getTime();
  const summary = useMemo(() => summarizeSubscriptions(subscriptions, now), [subscriptions, now]);
  const { active, paused, nextDueSubscription } = summary;
  const hasSubscriptions = active.length + paused.length > 0;
  const archive = useSwipeToArchive(subscriptionsProvider, t);

  const openNewSubscriptionForm = () => router.push(routes.newSubscription);
  const renderSubscription = (subscription: Subscription, index: number) => (
    <SubscriptionRow key={subscription.id} subscription={subscription} index={index} onArchive={archive} />
  );
  return (
    <TandryScreen onRefresh={pullRefresh}>
      <TopAppBar
        title={managementTexts.subsTitle}
        action={
          <IconButton
            icon="plus"
            label={managementTexts.addSub}
            variant="surface"
            onPress={openNewSubscriptionForm}
          />
        }
      />
      <LoadFailureNotice error={error} hasData={hasSubscriptions} onRetry={() => void refresh()} />
      {hasSubscriptions ? (
        <View style={styles.column}>
          <SubscriptionTotals {...summary} />
          {active.length > 0 ? (
            <View style={styles.section}>
              <FieldOverline>{managementTexts.running}</FieldOverline>
              <PaperCard style={styles.card}>{active.map(renderSubscription)}</PaperCard>
            </View>
          ) : null}
          {paused.length > 0 ? (
            <View style={styles.section}>
              <FieldOverline>{managementTexts.paused}</FieldOverline>
              <PaperCard style={styles.card}>{paused.map(renderSubscription)}</PaperCard>
            </View>
          ) : null}
          {nextDueSubscription ? <NextPayment subscription={nextDueSubscription} /> : null}
        </View>
      ) : loading ? (
        <View accessible accessibilityLabel={t('loading')} style={styles.skeletons}>
          <Skeleton width="100%" height={120} radius={18} />
          <Skeleton width="100%" height={150} radius={18} />
        </View>
      ) : loaded ? (
        <ManagementEmpty
          art="receipt"
          title={t('emptyTitle')}
          body={t('emptyDescription')}
          action={
            <FigmaButton
              variant="outline"
              size="medium"
              label={t('emptyAction')}
              onPress={openNewSubscriptionForm}
            />
          }
        />
      ) : null}
    </TandryScreen>
  );
});

function NextPayment({ subscription }: { subscription: Subscription }) {
  const { colors, styles: themedStyles } = useMobileStyles(makeStyles);
  const managementTexts = useMgmtCopy();
  const { localMode } = useAuth();
  const date = formatDayAndMonth(getDayAt(subscription.nextDueAt));
  return (
    <View style={themedStyles.next}>
      <AppIcon name="calendar-blank-outline" size={16} color={colors.muted} />
      <TandryText style={themedStyles.nextText}>
        {localMode
          ? managementTexts.nextToPay(subscription.title, date)
          : managementTexts.nextUp(subscription.title, date)}
      </TandryText>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 20 },
  section: { gap: 10 },
  card: { paddingHorizontal: 14 },
  skeletons: { gap: 20 },
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    next: { flexDirection: 'row', gap: 8 },
    nextText: { ...figmaType.bodySmall, flex: 1, color: colors.muted },
  });
