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
import { ask } from '@/src/platform/questions';
import { requireOwner } from '@/src/session/requireOwner';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import type { CapturedForecast } from './capturedForecast';
import { Block, CardLine, EndingLine, Pager, SettlementButton, usePages } from './components';
import { forecastObservations } from './forecastObservations';
import { SavedForecast } from './SavedForecast';
import { useRevealed } from './useAmountsVisible';
import { useCardStep } from './useCardAction';

/** The forecasts that somebody kept, and how good each was. */
export const SavedForecastsScreen = requireOwner(function SavedForecastsScreen({ owner }) {
  const { t } = useTranslation('forecastObservations');
  const { language } = useAppTheme();
  const { document: history, failed, reload } = useOwnerDocument(forecastObservations, owner);
  const { take, forget, ...steps } = useCardStep();
  const { revealed, toggle } = useRevealed();
  const [openId, setOpenId] = useState<string | null>(null);
  const now = useNow(history);
  const cases = history?.cases ?? [];
  const { shown, ...pages } = usePages(cases.toReversed());

  // Erasing them closes the history. It opens again here, also when the app was stopped in between.
  const retired = history?.retired;
  useEffect(() => {
    if (retired) forecastObservations.resumeOwner(owner).catch(() => {});
  }, [retired, owner]);

  const erase = (title: string, work: () => Promise<void>) =>
    take(async () => {
      const answer = await ask({
        title,
        message: t('deleteBody'),
        answers: [
          { id: 'keep', label: t('Hủy', { ns: 'common' }), role: 'cancel' },
          { id: 'remove', label: t('remove'), role: 'destructive' },
        ],
      });
      if (answer !== 'remove') return null;
      await work();
      return 'deleted';
    }, 'error');
  const remove = ({ id, revision }: CapturedForecast) =>
    erase(t('deleteTitle'), () => forecastObservations.remove(owner, id, revision));
  const clear = () =>
    history && !failed
      ? erase(t('clearTitle', { count: cases.length }), () =>
          forecastObservations.clear(owner, history.revision),
        )
      : // One that can't be read must not keep all of them here for ever.
        erase(t('clear'), () => forecastObservations.retireOwner(owner));

  return (
    <TandryScreen>
      <TopAppBar title={t('title')} subtitle={t('notice')} />
      <View style={styles.column}>
        <CardLine kind="note">{t('privacy')}</CardLine>
        <SettlementButton label={t(revealed ? 'hide' : 'show')} onPress={toggle} />
        <SettlementButton
          label={t('reload')}
          onPress={() => {
            forget();
            reload();
          }}
        />
        {failed && !steps.ending ? <CardLine kind="error">{t('error')}</CardLine> : null}
        {cases.some(({ id }) => id === openId) ? null : <EndingLine ending={steps.ending} t={t} />}
        {history && cases.length === 0 ? <CardLine>{t('empty')}</CardLine> : null}
        {shown.map((forecast) => {
          const { id, input } = forecast;
          const { startDay, days, currency } = input;
          const open = id === openId;
          return (
            <Surface key={id}>
              <Block>
                <CardLine kind="title">
                  {t('case', { day: formatCalendarDate(startDay, language), days, currency })}
                </CardLine>
                <SettlementButton
                  label={t(open ? 'close' : 'details')}
                  onPress={() => {
                    forget();
                    setOpenId(open ? null : id);
                  }}
                />
                {open ? (
                  <SavedForecast
                    owner={owner}
                    forecast={forecast}
                    now={now}
                    revealed={revealed}
                    steps={steps}
                    onDelete={() => remove(forecast)}
                  />
                ) : null}
              </Block>
            </Surface>
          );
        })}
        <Pager pages={pages} previous={t('previous')} next={t('next')} />
        {cases.length > 0 || failed ? (
          <DangerAction label={t('clear')} onPress={clear} disabled={steps.busy} />
        ) : null}
      </View>
    </TandryScreen>
  );
});

const styles = StyleSheet.create({ column: { gap: 12 } });
