import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { formatCalendarDate, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { Block, CardLine, SettlementButton, SourceTransactions } from './components';
import type { LedgerSnapshot } from './ledgerSnapshot';
import { attempt } from './tryOrNull';
import { useRevealed } from './useAmountsVisible';
import { buildWeeklyStory, type WeeklyStory } from './weeklyStory';

interface WeeklyStoryCardProps {
  snapshot: LedgerSnapshot;
  /** The selected wallets. */
  accounts: string[];
  currency: string;
}

/** This week's money in a few sentences, behind a curtain until somebody wants to see it. */
export function WeeklyStoryCard({ snapshot, accounts, currency }: WeeklyStoryCardProps) {
  const { t } = useTranslation('cashflow');
  const { revealed, toggle } = useRevealed();
  const story = useMemo(
    () => attempt(() => buildWeeklyStory(snapshot, accounts, currency)),
    [snapshot, accounts, currency],
  );
  if (!story) return <CardLine kind="error">{t('ledgerError')}</CardLine>;
  return (
    <Block>
      <CardLine kind="title">{t('storyTitle')}</CardLine>
      <CardLine kind="note">{t('storyNotice')}</CardLine>
      <SettlementButton label={t(revealed ? 'storyHide' : 'storyReveal')} onPress={toggle} />
      {revealed ? <Story story={story} currency={currency} /> : null}
    </Block>
  );
}

function Story({ story, currency }: { story: WeeklyStory; currency: string }) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const { weekStart, throughDay, transactionIds } = story;
  const money = (amount: number) => formatSmallestUnits(amount, language, currency);
  const day = (date: string) => formatCalendarDate(date, language);
  return (
    <>
      <CardLine kind="note">{t('storyPeriod', { from: day(weekStart), through: day(throughDay) })}</CardLine>
      <CardLine>
        {t('storyBody', {
          count: transactionIds.length,
          income: money(story.income),
          expenses: money(story.expenses),
          refunds: money(story.refunds),
          transfers: money(story.transferNet),
          net: money(story.net),
        })}
      </CardLine>
      <CardLine kind="note">{t(transactionIds.length > 0 ? 'storyNext' : 'storyEmpty')}</CardLine>
      <CardLine kind="title">{t('storySources')}</CardLine>
      <SourceTransactions ids={transactionIds} />
    </>
  );
}
