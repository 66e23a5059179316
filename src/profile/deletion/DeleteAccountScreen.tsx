/*
 * Shows the screen where the user confirms that the account should be deleted.
 * `useAccountDeletion` holds the typed confirmation, the progress and the result, and the screen
 * derives from them what can be edited or pressed. The main button has two jobs: it starts the
 * deletion, or, if the account is deleted but the sign-out failed, it tries the sign-out again.
 * While either is running, the back buttons, the link to the backup screen, the text field and the
 * main button don't respond.
 */
import { Redirect, useRouter } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { sumUnsyncedCounts } from '@/src/backup/unsyncedCounts';
import { useUnsyncedCounts } from '@/src/backup/useUnsyncedCounts';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { convertToUppercase } from '@/src/design/Overline';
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
import { isValidConfirmation, useAccountDeletion } from './useAccountDeletion';

/**
 * Keeps no state of its own, so a change to the steps of the deletion belongs in
 * `useAccountDeletion`. The link to the backup screen uses `push`, which leaves this screen in the
 * history so that the user can come back and continue.
 */
export function DeleteAccountScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('accountDeletion');
  // The texts come from two places: `deleteCopy` returns a set for the current language, while `t`
  // looks up single keys. A new language needs both.
  const deletionTexts = deleteCopy(useAppTheme().language);
  const router = useRouter();
  const { session } = useAuth();
  // Any sum above 0 shows the warning that unsynced changes will be lost. The warning is a live
  // region, so a screen reader can announce it if the count rises while the screen is open.
  const unsyncedRecordCount = sumUnsyncedCounts(useUnsyncedCounts());
  // `status` is a translation key and goes through `t` before it is shown. While it is null, no
  // message is drawn.
  const { confirmation, setConfirmation, isDeleted, status, busy, deleteAccount } = useAccountDeletion();
  // Without a session there is no account to delete, so the user goes to the login screen. After a
  // deletion the screen stays, because the user may still have to finish the sign-out here. This
  // return must come after the hooks above, since React needs the same hooks in each render.
  if (!session && !isDeleted) return <Redirect href={routes.login} />;

  // After the deletion, the typed text no longer matters, because the button then only signs out.
  // Before it, `delete` with a space at the end enables the button, while `DELET` leaves it
  // disabled and faded.
  const canDelete = isDeleted || isValidConfirmation(confirmation);
  const actionLabel = t(isDeleted ? 'finishSignOut' : 'remove');
  // While busy, the button shows a spinner instead of its text. This label tells screen readers
  // what is going on.
  const busyLabel = t(isDeleted ? 'signingOut' : 'deleting');
  return (
    <TandryScreen>
      <View style={styles.page}>
        <FigmaHeader title={deletionTexts.header} backDisabled={busy} />
        <View style={styles.texts}>
          <TandryText accessibilityRole="header" style={styles.title}>
            {t('title')}
          </TandryText>
          <TandryText style={styles.text}>{t('description')}</TandryText>
          {unsyncedRecordCount > 0 ? (
            <TandryText accessibilityLiveRegion="polite" style={styles.unsyncedWarning}>
              {t('unsentLost')}
            </TandryText>
          ) : null}
        </View>
        <View style={styles.warning}>
          <TandryText style={styles.warningTitle}>{convertToUppercase(deletionTexts.warnTitle)}</TandryText>
          {deletionTexts.items.map((item) => (
            <View key={item} style={styles.line}>
              <AppIcon name="close" size={18} color={colors.warning} />
              <TandryText style={styles.item}>{item}</TandryText>
            </View>
          ))}
        </View>
        <View style={styles.line}>
          <AppIcon name="information-outline" size={18} color={colors.muted} />
          <TandryText style={[styles.text, styles.tip]}>
            {deletionTexts.keepTip}{' '}
            <TandryText
              accessibilityRole="link"
              onPress={busy ? undefined : () => router.push(routes.restore)}
              style={styles.link}
            >
              {deletionTexts.keepLink}
            </TandryText>{' '}
            {deletionTexts.keepTail}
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
              editable={!busy && !isDeleted}
              value={confirmation}
              onChangeText={setConfirmation}
            />
          </FieldRow>
        </PaperGroup>
        {status ? (
          <TandryText accessibilityLiveRegion="polite" style={styles.status}>
            {t(status)}
          </TandryText>
        ) : null}
        <View style={styles.footer}>
          <AccessiblePressable
            accessibilityLabel={busy ? busyLabel : actionLabel}
            accessibilityState={{ busy }}
            disabled={busy || !canDelete}
            onPress={deleteAccount}
            style={[styles.remove, !busy && !canDelete && styles.disabled]}
          >
            {busy ? (
              <ActivityIndicator color={colors.expense} />
            ) : (
              <TandryText style={styles.removeLabel}>{actionLabel}</TandryText>
            )}
          </AccessiblePressable>
          <FigmaButton variant="text" size="medium" label={t('back')} disabled={busy} onPress={router.back} />
        </View>
      </View>
    </TandryScreen>
  );
}

/**
 * The page grows to fill the free height, and the automatic top margin of the footer takes up what
 * is left, so the buttons sit at the bottom when the content is short. `flex: 1` on `item` and
 * `tip` makes long texts wrap beside their icon. The main button has a minimum height instead of a
 * fixed one, so it can grow with a large font.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { flexGrow: 1, gap: 20 },
    texts: { gap: 8 },
    title: { ...figmaType.display, color: colors.text },
    text: { ...figmaType.bodySmall, color: colors.muted },
    unsyncedWarning: { ...figmaType.bodySmall, color: colors.warning },
    warning: { gap: 10, padding: 16, borderRadius: figmaRadii.card, backgroundColor: colors.warningSurface },
    warningTitle: { ...figmaType.overline, color: colors.warning },
    line: { flexDirection: 'row', gap: 10 },
    item: { ...figmaType.bodySmall, flex: 1, color: colors.text },
    tip: { flex: 1 },
    link: { ...figmaType.bodySmall, color: colors.link, fontWeight: '700' },
    status: { ...figmaType.bodySmall, color: colors.danger, textAlign: 'center' },
    footer: { marginTop: 'auto', alignItems: 'center', gap: 4 },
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
    disabled: { opacity: 0.45 },
  });
