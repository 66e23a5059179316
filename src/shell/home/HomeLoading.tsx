import { StyleSheet, View } from 'react-native';
import { SectionHeader } from '@/src/design/SectionHeader';
import { TandryScreen } from '@/src/design/TandryScreen';
import { useTranslation } from '@/src/i18n/translator';
import { usePullRefresh } from '@/src/sync/SyncProvider';
import { HomeBalanceLoading } from './HomeBalance';
import { HomeBudgetsSkeleton } from './HomeBudgetPockets';
import { HomeHeader } from './HomeHeader';
import { HomeRecentSkeleton } from './HomeRecent';
import { useHomeSummary } from './homeSummaryStore';
import { useGreeting } from './useGreeting';
import { WeeklySkeleton } from './WeeklyDays';

/** Shown in place of the home page while the profile is loading. */
export function HomeLoading() {
  const { t } = useTranslation('overview');
  const refresh = usePullRefresh();
  const greeting = useGreeting(new Date(), undefined, useHomeSummary()?.displayName);
  return (
    <TandryScreen onRefresh={refresh}>
      <View accessibilityLabel={t('loading')} accessibilityState={{ busy: true }} aria-busy>
        <View style={styles.header}>
          <HomeHeader {...greeting} />
          <View>
            <HomeBalanceLoading />
          </View>
        </View>
        <View style={styles.sections}>
          <View style={styles.week}>
            <SectionHeader overline={t('rhythmTitle')} title={t('rhythmWeekLoading')} />
            <WeeklySkeleton />
          </View>
          <HomeBudgetsSkeleton />
          <HomeRecentSkeleton />
        </View>
      </View>
    </TandryScreen>
  );
}

const styles = StyleSheet.create({
  header: { gap: 16 },
  sections: { gap: 24, marginTop: 24 },
  week: { gap: 12 },
});
