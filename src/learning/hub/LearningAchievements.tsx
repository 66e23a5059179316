/*
 * Combines the completed lessons with the stored weekly practice to show the XP total and a fixed
 * list of milestones. The lesson progress comes in as a prop, while the practice document is
 * loaded here for the same owner. Both go through one calculation, which returns the XP and the
 * reached milestones, so the two parts of the card are based on the same data. If the practice
 * document can't be read, the card stays visible and an error is added below.
 */
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { GroupLabel } from '@/src/design/settingsComponents';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { LearningCard } from '../LearningCard';
import { learningMilestones, type Milestone } from '../progress/learningMilestones';
import { weeklyPractice } from '../progress/learningStores';
import type { LearningProgressDocument } from '../progress/lessonProgress';

/**
 * The rows appear in this order. Each name is also the translation key of its row, and a reached
 * milestone that isn't in this list would not be shown.
 */
const milestones: Milestone[] = [
  'firstLesson',
  'threeLessons',
  'reviewedLesson',
  'practicedWeek',
  'allLessons',
];

/**
 * The owner and the progress must belong together, because the practice weeks of this owner are
 * added to the progress in one calculation.
 */
interface LearningAchievementsProps {
  owner: string;
  progress: LearningProgressDocument;
}

/** Shows the user's XP and milestones. */
export function LearningAchievements({ owner, progress }: LearningAchievementsProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { document: events, failed } = useOwnerDocument(weeklyPractice, owner);
  // Until the practice document is available, an empty list takes its place, so the XP and
  // milestones can still change when it arrives. The live region below then announces the new XP.
  const { xp, badges } = learningMilestones(owner, progress.completed, events ?? []);
  return (
    <LearningCard style={styles.card}>
      <GroupLabel>{t('achievements')}</GroupLabel>
      <TandryText accessibilityLiveRegion="polite" style={styles.xp}>
        {t('learningXp', { count: xp })}
      </TandryText>
      {milestones.map((milestone) => {
        // This one flag sets the icon, its colors and the text color. The icon is hidden from
        // screen readers, so they get just the name of the milestone.
        const isMilestoneReached = badges.includes(milestone);
        return (
          <View key={milestone} style={styles.row}>
            <View aria-hidden style={[styles.iconCircle, isMilestoneReached && styles.reachedIconCircle]}>
              <AppIcon
                name={isMilestoneReached ? 'check' : 'lock-outline'}
                size={16}
                color={isMilestoneReached ? colors.success : colors.muted}
              />
            </View>
            <TandryText style={[styles.milestone, !isMilestoneReached && styles.notReached]}>
              {t(milestone)}
            </TandryText>
          </View>
        );
      })}
      <TandryText style={styles.notice}>{t('xpNotice')}</TandryText>
      {failed ? (
        <TandryText accessibilityRole="alert" style={styles.error}>
          {t('storageError')}
        </TandryText>
      ) : null}
    </LearningCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 10 },
    xp: { ...figmaType.amountLarge, color: colors.text },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    iconCircle: {
      width: 32,
      height: 32,
      borderRadius: 16,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.selectedSurface,
    },
    reachedIconCircle: { backgroundColor: colors.successSurface },
    milestone: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
    notReached: { color: colors.muted },
    notice: { ...figmaType.bodySmall, color: colors.muted },
    error: { ...figmaType.bodySmall, color: colors.expense },
  });
