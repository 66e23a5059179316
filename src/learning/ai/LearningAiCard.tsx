import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { TandryApiClient } from '@/src/session/apiClient';
import { tandryApi } from '@/src/session/tandryApi';
import { type AuthSession, useAuth } from '@/src/session/useAuth';
import { LearningCard } from '../LearningCard';
import { isJobPending } from './learningAiSession';
import { useLearningAi } from './useLearningAi';

/** Shows an AI explanation of an example. The user must first sign in and give consent. */
export function LearningAiCard() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learningAi');
  const { session } = useAuth();
  if (session && tandryApi) return <SignedInAiCard key={session.user.id} api={tandryApi} session={session} />;
  return (
    <LearningCard>
      <TandryText style={styles.text}>{t('signIn')}</TandryText>
    </LearningCard>
  );
}

function SignedInAiCard({ api, session }: { api: TandryApiClient; session: AuthSession }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, i18n } = useTranslation('learningAi');
  const { consent, job, isLoading, error, loadConsent, generate, setConsent, clearHistory } = useLearningAi(
    api,
    session,
  );
  return (
    <LearningCard style={styles.card}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {t('title')}
      </TandryText>
      <TandryText style={styles.text}>{t('case')}</TandryText>
      {['consent', 'retention', 'limits'].map((term) => (
        <TandryText key={term} style={styles.smallText}>
          {t(term)}
        </TandryText>
      ))}
      {consent ? (
        <TandryText accessibilityLiveRegion="polite" style={styles.statusText}>
          {t(consent.accepted ? 'accepted' : 'declined')}
        </TandryText>
      ) : null}
      {consent?.accepted ? (
        <FigmaButton
          variant="outline"
          label={t('generate')}
          disabled={isLoading || isJobPending(job)}
          onPress={() => void generate(i18n.language)}
        />
      ) : (
        <FigmaButton
          variant="outline"
          label={t('accept')}
          disabled={isLoading || !consent}
          onPress={() => void setConsent(true)}
        />
      )}
      {isLoading ? (
        <TandryText accessibilityLiveRegion="polite" style={styles.smallText}>
          {t('loading')}
        </TandryText>
      ) : null}
      {job ? (
        <View accessibilityLiveRegion="polite" style={styles.explanation}>
          <TandryText style={styles.statusText}>{t(job.status)}</TandryText>
          {job.statementIds.map((statement) => (
            <TandryText key={statement} style={styles.text}>
              {t(statement)}
            </TandryText>
          ))}
        </View>
      ) : null}
      {error ? (
        <TandryText accessibilityRole="alert" style={styles.error}>
          {t(error)}
        </TandryText>
      ) : null}
      {error || !consent ? (
        <FigmaButton
          variant="outline"
          label={t('refresh')}
          disabled={isLoading}
          onPress={() => void loadConsent()}
        />
      ) : null}
      {consent?.accepted === false ? null : (
        <FigmaButton variant="text" label={t('revoke')} onPress={() => void setConsent(false)} />
      )}
      <FigmaButton variant="text" label={t('clear')} onPress={() => void clearHistory()} />
    </LearningCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 10 },
    title: { ...figmaType.titleSection, color: colors.text },
    text: { fontSize: 15, lineHeight: 23, color: colors.text },
    smallText: { ...figmaType.bodySmall, color: colors.muted },
    statusText: { ...figmaType.bodyStrong, color: colors.text },
    explanation: {
      gap: 8,
      padding: 14,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.elevated,
    },
    error: { ...figmaType.bodyStrong, color: colors.expense },
  });
