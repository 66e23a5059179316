import { StyleSheet, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '@/src/session/useAuth';

interface SignOutSheetProps {
  question: string | null;
  busy: boolean;
  performSignOut: () => void;
  cancel: () => void;
}

/** Asks the user to confirm the sign-out. */
export function SignOutSheet({ question, busy, performSignOut, cancel }: SignOutSheetProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const { localMode } = useAuth();
  const actionLabel = t(localMode ? 'Thoát chế độ trên máy' : 'Đăng xuất');
  return (
    <ActionSheet
      title={t(localMode ? 'Thoát chế độ trên thiết bị?' : 'Đăng xuất?')}
      visible={question !== null}
      onClose={() => {
        if (!busy) cancel();
      }}
    >
      <View style={styles.column}>
        <TandryText style={styles.question}>{question && t(question)}</TandryText>
        <FigmaButton
          fullWidth
          label={busy ? t('Đang đăng xuất') : actionLabel}
          busy={busy}
          onPress={performSignOut}
        />
        <FigmaButton fullWidth variant="outline" label={t('Hủy')} disabled={busy} onPress={cancel} />
      </View>
    </ActionSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 12 },
    question: { fontSize: 15, lineHeight: 23, color: colors.text },
  });
