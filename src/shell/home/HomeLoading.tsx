import { StyleSheet, View } from 'react-native';
import { SectionHeader } from '@/src/design/SectionHeader';
import { TandryScreen } from '@/src/design/TandryScreen';
import { useTranslation } from '@/src/i18n/translator';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { HomeBalanceWaiting } from './HomeBalance';
import { HomePocketsSkeleton } from './HomeBudgetPockets';
import { HomeHeader } from './HomeHeader';
import { HomeRecentSkeleton } from './HomeRecent';
import { useHomeSummary } from './homeSummaryStore';
import { useGreeting } from './useGreeting';
import { WeeklySkeleton } from './WeeklyDays';

/** Home while nobody knows yet what there is to show: everything stands where it will be. */
export function HomeLoading() {
  const { t } = useTranslation('overview');
  const refresh = usePullRefresh();
  const greeting = useGreeting(new Date(), undefined, useHomeSummary()?.displayName);
  return (
    <TandryScreen onRefresh={refresh}>
      <View accessibilityLabel={t('loading')} accessibilityState={{ busy: true }} aria-busy>
        <View style={styles.top}>
          <HomeHeader {...greeting} />
          <View>
            <HomeBalanceWaiting />
          </View>
        </View>
        <View style={styles.blocks}>
          <View style={styles.week}>
            <SectionHeader overline={t('rhythmTitle')} title={t('rhythmWeekLoading')} />
            <WeeklySkeleton />
          </View>
          <HomePocketsSkeleton />
          <HomeRecentSkeleton />
        </View>
      </View>
    </TandryScreen>
  );
}

const styles = StyleSheet.create({
  top: { gap: 16 },
  blocks: { gap: 24, marginTop: 24 },
  week: { gap: 12 },
});
