import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { AlertDialog } from '@/src/design/dialogs';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** Messages on the sign-in screens. Their texts are translation keys. */

/** Shows an error message in a dialog. */
export function AuthError({ children, onDismiss }: { children: string | null; onDismiss?: () => void }) {
  const { t } = useTranslation('auth');
  const [closedMessage, setClosedMessage] = useState<string | null>(null);
  return (
    <AlertDialog
      visible={Boolean(children) && children !== closedMessage}
      title={t('Thông báo')}
      body={t(children ?? '')}
      actionLabel={t('Đóng')}
      onClose={onDismiss ?? (() => setClosedMessage(children))}
    />
  );
}

export function AuthNote({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return <TandryText style={styles.note}>{t(children)}</TandryText>;
}

export function AuthHint({ icon, children }: { icon: IconName; children: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  return (
    <View style={styles.hint}>
      <AppIcon name={icon} size={16} color={colors.muted} />
      <TandryText style={styles.hintText}>{t(children)}</TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    note: { ...figmaType.bodySmall, color: colors.text },
    hint: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    hintText: { ...figmaType.bodySmall, flexShrink: 1, color: colors.muted },
  });
