import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Notice } from '@/src/design/Notice';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { useGuestFinance } from './GuestFinanceProvider';

/** Tells a user in device-only mode that the records on this device can't be read. */
export function UnreadableRecordsNotice() {
  const { t } = useTranslation('common');
  const { error, reload } = useGuestFinance();
  const router = useRouter();
  const buttons = [
    ['Thử lại', reload],
    ['Khôi phục bản sao', () => router.push(routes.restore)],
    ['Đăng nhập', () => router.push(routes.login)],
  ] as const;
  return (
    <Notice
      tone="warning"
      liveRegion="polite"
      body={`${t(error ?? '')} ${t('Nếu thử lại không được, hãy khôi phục từ một bản sao lưu hoặc đăng nhập tài khoản của bạn.')}`}
      action={
        <View style={styles.actions}>
          {buttons.map(([label, onPress]) => (
            <FigmaButton key={label} variant="outline" size="medium" label={t(label)} onPress={onPress} />
          ))}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
