import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { DangerAction } from '@/src/design/actionButtons';
import { useAppTheme } from '@/src/design/appearance';
import { Surface } from '@/src/design/Surface';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TopAppBar } from '@/src/design/TopAppBar';
import { useNow } from '@/src/design/useNow';
import { formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { askUser } from '@/src/platform/questions';
import { requireOwner } from '@/src/session/requireOwner';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import type { CapturedForecast } from './capturedForecast';
import {
  ActionMessageLine,
  CardLine,
  Pager,
  SettlementButton,
  usePagination,
  VerticalGroup,
} from './components';
import { forecastObservations } from './forecastObservations';
import { SavedForecast } from './SavedForecast';
import { useAmountsVisible } from './useAmountsVisible';
import { useCardAction } from './useCardAction';

/** Lists the saved forecasts, and shows how accurate they were. */
export const SavedForecastsScreen = requireOwner(function SavedForecastsScreen({ owner }) {
  const { t } = useTranslation('forecastObservations');
  const { language } = useAppTheme();
  const { document: history, failed, reload } = useOwnerDocument(forecastObservations, owner);
  const { run, clearMessage, ...action } = useCardAction();
  const { amountsVisible, toggleAmounts } = useAmountsVisible();
  const [openId, setOpenId] = useState<string | null>(null);
  const now = useNow(history);
  const forecasts = history?.cases ?? [];
  const { visibleItems, ...pages } = usePagination(forecasts.toReversed());

  // True if no new forecasts can be saved.
  const isHistoryLocked = history?.retired;
  useEffect(() => {
    if (isHistoryLocked) forecastObservations.resumeOwner(owner).catch(() => {});
  }, [isHistoryLocked, owner]);

  const deleteAfterConfirmation = (title: string, deleteForecasts: () => Promise<void>) =>
    run(async () => {
      const answer = await askUser({
        title,
        message: t('deleteBody'),
        answers: [
          { id: 'keep', label: t('Hủy', { ns: 'common' }), role: 'cancel' },
          { id: 'remove', label: t('remove'), role: 'destructive' },
        ],
      });
      if (answer !== 'remove') return null;
      await deleteForecasts();
      return 'deleted';
    }, 'error');
  const deleteForecast = ({ id, revision }: CapturedForecast) =>
    deleteAfterConfirmation(t('deleteTitle'), () => forecastObservations.remove(owner, id, revision));
  const deleteAllForecasts = () =>
    history && !failed
      ? deleteAfterConfirmation(t('clearTitle', { count: forecasts.length }), () =>
          forecastObservations.clear(owner, history.revision),
        )
      : // This also deletes unreadable forecasts.
        deleteAfterConfirmation(t('clear'), () => forecastObservations.retireOwner(owner));

  return (
    <TandryScreen>
      <TopAppBar title={t('title')} subtitle={t('notice')} />
      <View style={styles.column}>
        <CardLine kind="note">{t('privacy')}</CardLine>
        <SettlementButton label={t(amountsVisible ? 'hide' : 'show')} onPress={toggleAmounts} />
        <SettlementButton
          label={t('reload')}
          onPress={() => {
            clearMessage();
            reload();
          }}
        />
        {failed && !action.message ? <CardLine kind="error">{t('error')}</CardLine> : null}
        {forecasts.some(({ id }) => id === openId) ? null : (
          <ActionMessageLine message={action.message} t={t} />
        )}
        {history && forecasts.length === 0 ? <CardLine>{t('empty')}</CardLine> : null}
        {visibleItems.map((forecast) => {
          const { id, input } = forecast;
          const { startDay, days, currency } = input;
          const isForecastOpen = id === openId;
          return (
            <Surface key={id}>
              <VerticalGroup>
                <CardLine kind="title">
                  {t('case', { day: formatCalendarDate(startDay, language), days, currency })}
                </CardLine>
                <SettlementButton
                  label={t(isForecastOpen ? 'close' : 'details')}
                  onPress={() => {
                    clearMessage();
                    setOpenId(isForecastOpen ? null : id);
                  }}
                />
                {isForecastOpen ? (
                  <SavedForecast
                    owner={owner}
                    forecast={forecast}
                    now={now}
                    amountsVisible={amountsVisible}
                    action={action}
                    onDelete={() => deleteForecast(forecast)}
                  />
                ) : null}
              </VerticalGroup>
            </Surface>
          );
        })}
        <Pager pages={pages} previousPageLabel={t('previous')} nextPageLabel={t('next')} />
        {forecasts.length > 0 || failed ? (
          <DangerAction label={t('clear')} onPress={deleteAllForecasts} disabled={action.busy} />
        ) : null}
      </View>
    </TandryScreen>
  );
});

const styles = StyleSheet.create({ column: { gap: 12 } });
