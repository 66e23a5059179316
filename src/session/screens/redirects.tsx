import { Redirect, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { useTranslation } from '@/src/i18n/translator';
import { useAuth } from '../useAuth';

/** Addresses that only lead on to a screen. */

export function VerifyEmailScreen() {
  const { email } = useLocalSearchParams<{ email?: string }>();
  return <Redirect href={email ? routes.verifyCode('email', email) : routes.register} />;
}

/** Where a sign-in link lands; what it carries is read elsewhere. */
export function AuthCallbackScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const { loading, recovery, session } = useAuth();
  if (loading) {
    return (
      <View style={styles.page}>
        <ActivityIndicator color={colors.primary} accessibilityLabel={t('Đang xử lý đăng nhập')} />
      </View>
    );
  }
  if (recovery) return <Redirect href={routes.resetPassword} />;
  return <Redirect href={session ? routes.home : routes.login} />;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.canvas },
  });
