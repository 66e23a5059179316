/*
 * Renders the card of the weekly exercise and records whether the user completed or skipped it.
 * The owner's stored events are searched for the one of the current week, which decides the status
 * text and whether the buttons can be pressed. A press sends the start of the week and a skipped
 * flag to the store. Failed loads and failed saves are merged into one error state, which disables
 * both buttons and shows a retry.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useNow } from '@/src/design/useNow';
import { useSingleAction } from '@/src/design/useSingleAction';
import { formatCalendarDate, localCalendarDay } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { LearningCard } from '../LearningCard';
import { weekStartForDay } from '../progress/learningDays';
import { weeklyPractice } from '../progress/learningStores';

/** Shows a small exercise for the current week. The user can complete or skip it. */
export function WeeklyPractice({ owner }: { owner: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, i18n } = useTranslation('learning');
  const { document: events, failed: loadFailed, reload } = useOwnerDocument(weeklyPractice, owner);
  const { busy, run } = useSingleAction<'record'>();
  const [saveFailed, setSaveFailed] = useState(false);
  const hasStorageError = loadFailed || saveFailed;

  // The Monday of the current week in the device's time zone.
  const weekStart = weekStartForDay(localCalendarDay(useNow(owner)));
  // Undefined while the events are loading and also when nothing is recorded for this week.
  const currentWeekEvent = events?.find((event) => event.weekStart === weekStart);
  // Only a completed week locks the buttons. The strict comparison matters: a skipped week gives
  // true and a week without an event gives undefined, so both can still be recorded, and a user
  // who skipped can complete the exercise later.
  const isDisabled = !events || hasStorageError || busy !== null || currentWeekEvent?.skipped === false;

  // The catch turns a rejected save into the error state, so the callers below can drop the
  // promise with `void`.
  const record = (skipped: boolean) =>
    run('record', () => weeklyPractice.record(owner, weekStart, skipped).catch(() => setSaveFailed(true)));
  // Clears the local flag and loads again, but doesn't repeat the failed save. The user has to
  // press the button once more.
  const retryLoading = () => {
    setSaveFailed(false);
    reload();
  };
  return (
    <LearningCard>
      <Overline>{t('weeklyTitle')}</Overline>
      <TandryText accessibilityRole="header" style={styles.title}>
        {t('weekOf', { date: formatCalendarDate(weekStart, i18n.language) })}
      </TandryText>
      <TandryText style={styles.task}>{t('weeklyTask')}</TandryText>
      <TandryText style={styles.note}>{t('optionalPractice')}</TandryText>
      {hasStorageError || currentWeekEvent ? (
        <TandryText accessibilityLiveRegion="polite" style={[styles.status, hasStorageError && styles.error]}>
          {t(
            hasStorageError ? 'storageError' : currentWeekEvent?.skipped ? 'weeklySkipped' : 'weeklyComplete',
          )}
        </TandryText>
      ) : null}
      {hasStorageError ? (
        <FigmaButton variant="text" label={t('Thử lại', { ns: 'common' })} onPress={retryLoading} />
      ) : null}
      <FigmaButton
        variant="outline"
        fullWidth
        label={t('weeklySave')}
        disabled={isDisabled}
        onPress={() => void record(false)}
        style={styles.save}
      />
      <FigmaButton
        variant="text"
        label={t('weeklySkip')}
        disabled={isDisabled}
        onPress={() => void record(true)}
        style={styles.skip}
      />
    </LearningCard>
  );
}

/**
 * The style `error` holds just a color because it is applied after `status` and replaces only the
 * color there.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    title: { ...figmaType.titleSection, color: colors.text },
    task: { fontSize: 15, lineHeight: 23, color: colors.text },
    note: { ...figmaType.bodySmall, color: colors.muted },
    status: { ...figmaType.bodyStrong, color: colors.success },
    error: { color: colors.expense },
    save: { marginTop: 4 },
    skip: { alignSelf: 'center' },
  });
