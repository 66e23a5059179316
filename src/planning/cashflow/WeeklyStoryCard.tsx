/*
 * Builds a summary of the week from the ledger snapshot and shows its text only after the user
 * reveals the amounts. The summary is calculated even while hidden, so invalid data leads to an
 * error line straight away instead of a reveal button.
 */
import { useMemo } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { formatAmountInSmallestUnits, formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { CardLine, SettlementButton, TransactionButtons, VerticalGroup } from './components';
import type { LedgerSnapshot } from './ledgerSnapshot';
import { tryOrNull } from './tryOrNull';
import { useAmountsVisible } from './useAmountsVisible';
import { buildWeeklyStory, type WeeklyStory } from './weeklyStory';

interface WeeklyStoryCardProps {
  snapshot: LedgerSnapshot;
  /** The ids of the selected wallets. */
  accounts: string[];
  currency: string;
}

/** Shows this week's income and expenses. The amounts are hidden at first. */
export function WeeklyStoryCard({ snapshot, accounts, currency }: WeeklyStoryCardProps) {
  const { t } = useTranslation('cashflow');
  const { amountsVisible, toggleAmounts } = useAmountsVisible();
  // tryOrNull turns a thrown error into null, so bad records cannot break the render.
  const weeklyStory = useMemo(
    () => tryOrNull(() => buildWeeklyStory(snapshot, accounts, currency)),
    [snapshot, accounts, currency],
  );
  // Must stay below the hooks, because React needs the same hooks in the same order on every
  // render.
  if (!weeklyStory) return <CardLine kind="error">{t('ledgerError')}</CardLine>;
  return (
    <VerticalGroup>
      <CardLine kind="title">{t('storyTitle')}</CardLine>
      <CardLine kind="note">{t('storyNotice')}</CardLine>
      <SettlementButton label={t(amountsVisible ? 'storyHide' : 'storyReveal')} onPress={toggleAmounts} />
      {amountsVisible ? <StoryText story={weeklyStory} currency={currency} /> : null}
    </VerticalGroup>
  );
}

/**
 * Mounted only while the amounts are visible, so hidden amounts are absent from the screen and not
 * merely covered.
 */
function StoryText({ story, currency }: { story: WeeklyStory; currency: string }) {
  const { t } = useTranslation('cashflow');
  const { language } = useAppTheme();
  const { weekStart, throughDay, transactionIds } = story;
  // The story holds amounts in the smallest unit of the currency, so they need the currency as
  // well as the language to be formatted.
  const formatAmount = (amount: number) => formatAmountInSmallestUnits(amount, language, currency);
  const formatDay = (date: string) => formatCalendarDate(date, language);
  // A week without transactions still shows the body with a count of 0. Only the note below it
  // changes, to the text for an empty week.
  return (
    <>
      <CardLine kind="note">
        {t('storyPeriod', { from: formatDay(weekStart), through: formatDay(throughDay) })}
      </CardLine>
      <CardLine>
        {t('storyBody', {
          count: transactionIds.length,
          income: formatAmount(story.income),
          expenses: formatAmount(story.expenses),
          refunds: formatAmount(story.refunds),
          transfers: formatAmount(story.transferNet),
          net: formatAmount(story.net),
        })}
      </CardLine>
      <CardLine kind="note">{t(transactionIds.length > 0 ? 'storyNext' : 'storyEmpty')}</CardLine>
      <CardLine kind="title">{t('storySources')}</CardLine>
      <TransactionButtons transactionIds={transactionIds} />
    </>
  );
}
