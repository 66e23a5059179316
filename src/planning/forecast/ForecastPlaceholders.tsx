import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperCard } from '@/src/design/managementComponents';
import { Notice } from '@/src/design/Notice';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { DarkPanel } from './DarkPanel';
import { ForecastLayout, useGoBack } from './ForecastLayout';
import { HistoryProgress } from './HistoryProgress';
import type { ForecastShortfall } from './monthForecast';
import type { ForecastTexts } from './useForecastTexts';

/** Shown on the forecast screen while data is loading. */

export function ForecastLoading() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <ForecastLayout>
      <View accessibilityState={{ busy: true }} aria-busy style={styles.loading}>
        <DarkPanel>
          <Skeleton tone="onDark" width={120} height={10} radius={4} />
          <Skeleton tone="onDark" width="85%" height={34} radius={6} />
          <Skeleton tone="onDark" width={160} height={10} radius={4} />
          <Skeleton tone="onDark" width={110} height={24} radius={6} />
        </DarkPanel>
        <PaperCard style={styles.skeletonCard}>
          <Skeleton width={150} height={12} radius={4} />
          <Skeleton width="100%" height={120} radius={6} />
          <Skeleton width={200} height={10} radius={4} />
        </PaperCard>
        <View style={styles.tiles}>
          {[0, 1].map((tile) => (
            <PaperCard key={tile} style={[styles.skeletonCard, styles.tile]}>
              <Skeleton width={80} height={10} radius={4} />
              <Skeleton width="100%" height={18} radius={4} />
            </PaperCard>
          ))}
        </View>
      </View>
    </ForecastLayout>
  );
}

export function ForecastError({ onRetry }: { onRetry: () => void }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  const goBack = useGoBack();
  return (
    <ForecastLayout>
      <View accessibilityRole="alert" style={styles.error}>
        <View style={styles.errorIcon}>
          <AppIcon name="alert-circle-outline" size={32} color={colors.warning} />
        </View>
        <TandryText style={styles.heading}>{t('errorTitle')}</TandryText>
        <TandryText style={[styles.caption, styles.centered]}>{t('errorBody')}</TandryText>
        <FigmaButton size="medium" label={t('retry')} onPress={onRetry} style={styles.retry} />
        <FigmaButton variant="text" size="medium" label={t('back')} onPress={goBack} />
      </View>
    </ForecastLayout>
  );
}

export function ForecastDisabled() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  return (
    <ForecastLayout>
      <TandryText style={styles.caption}>{t('disabled')}</TandryText>
    </ForecastLayout>
  );
}

export function ForecastSignIn() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  const router = useRouter();
  const signInButtons = (
    <>
      <FigmaButton fullWidth label={t('signIn')} onPress={() => router.push(routes.login)} />
      <FigmaButton
        fullWidth
        variant="text"
        size="medium"
        label={t('register')}
        onPress={() => router.push(routes.register)}
      />
    </>
  );
  return (
    <ForecastLayout bottomButtons={signInButtons}>
      <DarkPanel art="receiptV2">
        <TandryText style={styles.blockOverline}>{t('localOverline')}</TandryText>
        <TandryText accessibilityRole="header" style={styles.blockTitle}>
          {t('signedOutTitle')}
        </TandryText>
        <TandryText style={styles.blockBody}>{t('signInBody')}</TandryText>
      </DarkPanel>
      <Notice title={t('localDataTitle')} body={t('localDataBody')} />
    </ForecastLayout>
  );
}

interface MoreRecordsNeededProps {
  missingHistory: ForecastShortfall;
  texts: ForecastTexts;
  /** An element that lets the user choose another currency. */
  children: ReactNode;
}

export function MoreRecordsNeeded({ missingHistory, texts, children }: MoreRecordsNeededProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = texts;
  const router = useRouter();
  const addTransaction = () => router.push(routes.newTransaction);
  return (
    <ForecastLayout
      bottomButtons={<FigmaButton fullWidth label={t('addTransaction')} onPress={addTransaction} />}
    >
      <TandryText style={styles.caption}>{t('screenSubtitle')}</TandryText>
      {children}
      <PaperCard style={styles.progressCard}>
        <PaperArt id="saveJar" style={styles.jar} />
        <TandryText accessibilityRole="header" style={[styles.heading, styles.centered]}>
          {t('needMore')}
        </TandryText>
        <TandryText style={[styles.caption, styles.centered]}>
          {texts.describeMissingRecords(missingHistory, 'needMoreBody')}
        </TandryText>
        <HistoryProgress {...missingHistory} />
      </PaperCard>
      <Notice title={t('dailyTitle')} body={t('dailyBody')} />
      <TandryText style={styles.caption}>{t('shortDisclaimer')}</TandryText>
    </ForecastLayout>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    caption: { ...figmaType.bodySmall, color: colors.muted },
    heading: { ...figmaType.titleSection, color: colors.text },
    centered: { textAlign: 'center' },

    loading: { gap: 16 },
    skeletonCard: { gap: 10, paddingVertical: 16, paddingHorizontal: 16 },
    tiles: { flexDirection: 'row', gap: 12 },
    tile: { flex: 1 },

    error: { alignItems: 'center', gap: 8, paddingTop: 96, paddingHorizontal: 12 },
    errorIcon: {
      width: 72,
      height: 72,
      borderRadius: 36,
      marginBottom: 8,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.warningSurface,
    },
    retry: { marginTop: 8 },

    blockOverline: { ...figmaType.captionStrong, color: colors.onCamera },
    blockTitle: { ...figmaType.display, color: colors.onCamera },
    blockBody: { ...figmaType.bodySmall, color: colors.onCamera },

    progressCard: { alignItems: 'center', gap: 8, paddingVertical: 20, paddingHorizontal: 20 },
    jar: { width: 96, height: 96 },
  });
