import { Redirect, useRouter } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { sumOf } from '@/src/backup/unsyncedCounts';
import { useOnlyHere } from '@/src/backup/useUnsyncedCounts';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { upperCased } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { FieldRow, FigmaHeader, PaperGroup } from '@/src/design/settingsComponents';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { deleteCopy } from '@/src/i18n/deletionTexts';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '@/src/session/useAuth';
import { isConfirmation, useAccountDeletion } from './useAccountDeletion';

export function DeleteAccountScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('accountDeletion');
  const copy = deleteCopy(useAppTheme().language);
  const router = useRouter();
  const { session } = useAuth();
  const unsent = sumOf(useOnlyHere());
  const { typed, setTyped, deleted, status, busy, remove } = useAccountDeletion();
  if (!session && !deleted) return <Redirect href={routes.login} />;

  const ready = deleted || isConfirmation(typed);
  const action = t(deleted ? 'finishSignOut' : 'remove');
  const doing = t(deleted ? 'signingOut' : 'deleting');
  return (
    <TandryScreen>
      <View style={styles.page}>
        <FigmaHeader title={copy.header} backDisabled={busy} />
        <View style={styles.words}>
          <TandryText accessibilityRole="header" style={styles.title}>
            {t('title')}
          </TandryText>
          <TandryText style={styles.text}>{t('description')}</TandryText>
          {unsent > 0 ? (
            <TandryText accessibilityLiveRegion="polite" style={styles.unsent}>
              {t('unsentLost')}
            </TandryText>
          ) : null}
        </View>
        <View style={styles.warning}>
          <TandryText style={styles.warningTitle}>{upperCased(copy.warnTitle)}</TandryText>
          {copy.items.map((item) => (
            <View key={item} style={styles.line}>
              <AppIcon name="close" size={18} color={colors.warning} />
              <TandryText style={styles.item}>{item}</TandryText>
            </View>
          ))}
        </View>
        <View style={styles.line}>
          <AppIcon name="information-outline" size={18} color={colors.muted} />
          <TandryText style={[styles.text, styles.tip]}>
            {copy.keepTip}{' '}
            <TandryText
              accessibilityRole="link"
              onPress={busy ? undefined : () => router.push(routes.restore)}
              style={styles.link}
            >
              {copy.keepLink}
            </TandryText>{' '}
            {copy.keepTail}
          </TandryText>
        </View>
        <PaperGroup>
          <FieldRow icon="lock-outline" meta={t('confirmation')} tone="warning">
            <TandryTextInput
              accessibilityLabel={t('confirmationLabel')}
              placeholder="DELETE"
              placeholderTextColor={colors.muted}
              autoCapitalize="characters"
              autoComplete="off"
              editable={!busy && !deleted}
              value={typed}
              onChangeText={setTyped}
            />
          </FieldRow>
        </PaperGroup>
        {status ? (
          <TandryText accessibilityLiveRegion="polite" style={styles.status}>
            {t(status)}
          </TandryText>
        ) : null}
        <View style={styles.foot}>
          <AccessiblePressable
            accessibilityLabel={busy ? doing : action}
            accessibilityState={{ busy }}
            disabled={busy || !ready}
            onPress={remove}
            style={[styles.remove, !busy && !ready && styles.waiting]}
          >
            {busy ? (
              <ActivityIndicator color={colors.expense} />
            ) : (
              <TandryText style={styles.removeLabel}>{action}</TandryText>
            )}
          </AccessiblePressable>
          <FigmaButton variant="text" size="medium" label={t('back')} disabled={busy} onPress={router.back} />
        </View>
      </View>
    </TandryScreen>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { flexGrow: 1, gap: 20 },
    words: { gap: 8 },
    title: { ...figmaType.display, color: colors.text },
    text: { ...figmaType.bodySmall, color: colors.muted },
    unsent: { ...figmaType.bodySmall, color: colors.warning },
    warning: { gap: 10, padding: 16, borderRadius: figmaRadii.card, backgroundColor: colors.warningSurface },
    warningTitle: { ...figmaType.overline, color: colors.warning },
    line: { flexDirection: 'row', gap: 10 },
    item: { ...figmaType.bodySmall, flex: 1, color: colors.text },
    tip: { flex: 1 },
    link: { ...figmaType.bodySmall, color: colors.link, fontWeight: '700' },
    status: { ...figmaType.bodySmall, color: colors.danger, textAlign: 'center' },
    foot: { marginTop: 'auto', alignItems: 'center', gap: 4 },
    remove: {
      alignSelf: 'stretch',
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 52,
      paddingVertical: 8,
      paddingHorizontal: 20,
      borderWidth: 1.5,
      borderColor: colors.expense,
      borderRadius: 999,
    },
    removeLabel: { ...figmaType.bodyStrong, color: colors.expense, textAlign: 'center' },
    waiting: { opacity: 0.45 },
  });
