import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { AlertDialog } from '@/src/design/dialogs';
import { IconButton } from '@/src/design/IconButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { formatCountdown } from '../otpState';
import type { VerificationPurpose } from '../phoneFlows';
import { formatVietnamPhone } from '../phoneNumbers';
import { AuthPage } from './AuthPage';
import { AuthButton, AuthLink } from './authButtons';
import { AuthError, AuthHint } from './authNotices';
import { CodeCard, CodeDigits } from './CodeDigits';
import { useCodeCheck } from './useCodeCheck';
import { type SentCode, useSentCode } from './useSentCode';
import { useTakesLongerThan } from './useTakesLongerThan';

const screenTexts = {
  email: { change: 'Đổi email', hint: 'Chưa thấy email? Kiểm tra thư mục Spam.' },
  phone: { change: 'Đổi số', hint: 'Chưa thấy SMS? Kiểm tra lại số điện thoại hoặc sóng di động.' },
};

const deliveryTexts = {
  sending: 'Đang gửi mã tới',
  failed: 'Chưa gửi được mã tới',
  ready: 'Mã 6 số đã gửi tới',
};

interface VerifyCodeProps {
  channel: 'email' | 'phone';
  purpose: VerificationPurpose;
  destination: string;
}

/** Lets the user enter the code that was sent by email or SMS. */
export function VerifyCode({ channel, purpose, destination }: VerifyCodeProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const router = useRouter();
  const sentCode = useSentCode(channel, purpose, destination);
  const { delivery, phoneVerified } = sentCode;
  const codeCheck = useCodeCheck(sentCode);
  const { status, code, error } = codeCheck.state;
  const message = useErrorMessage(sentCode, codeCheck);

  useEffect(() => {
    if (phoneVerified) {
      router.replace(purpose === 'reset' ? routes.resetPasswordByPhone : routes.createPassword);
    }
  }, [phoneVerified, purpose, router]);

  const changeDestination = () => {
    codeCheck.cancel();
    router.dismissTo(purpose === 'reset' ? routes.forgotPassword : routes.register);
  };

  return (
    <AuthPage
      footer={
        delivery === 'failed' ? (
          <AuthButton label={screenTexts[channel].change} onPress={changeDestination} />
        ) : (
          <>
            <AuthButton
              label="Xác thực"
              busy={status === 'verifying'}
              disabled={!codeCheck.canSubmit}
              onPress={codeCheck.submit}
            />
            <AuthLink label={screenTexts[channel].change} onPress={changeDestination} />
          </>
        )
      }
    >
      <IconButton icon="chevron-left" label={t('Quay lại')} variant="surface" onPress={changeDestination} />
      <View style={styles.head}>
        <TandryText accessibilityRole="header" style={styles.title}>
          {t('Nhập mã xác thực')}
        </TandryText>
        <TandryText style={styles.subtitle}>
          {t(deliveryTexts[delivery])}{' '}
          <TandryText style={styles.destination}>
            {channel === 'phone' ? formatVietnamPhone(destination) : destination}
          </TandryText>
        </TandryText>
      </View>
      <CodeCard>
        <Overline>{t('Mã xác thực')}</Overline>
        <CodeDigits
          value={code}
          onChange={codeCheck.changeCode}
          onSubmit={codeCheck.submit}
          error={error === 'wrong'}
          disabled={delivery === 'failed' || status !== 'editing'}
        />
        {delivery === 'sending' ? (
          <SendingProgressRow channel={channel} />
        ) : (
          <ResendCodeRow codeCheck={codeCheck} />
        )}
      </CodeCard>
      <AuthError key={codeCheck.errorCount}>{message}</AuthError>
      {codeCheck.wasResent && !message ? (
        <TandryText accessibilityLiveRegion="polite" style={styles.notice}>
          {t('Mã mới đã được gửi.')}
        </TandryText>
      ) : null}
      <AuthHint icon="message-text-outline">{screenTexts[channel].hint}</AuthHint>
    </AuthPage>
  );
}

function useErrorMessage(
  { delivery, sendError, sendErrorMessage }: SentCode,
  { state, isValid }: CodeCheck,
): string | null {
  const { t } = useTranslation('auth');
  if (state.error === 'wrong') {
    return state.status === 'locked'
      ? 'Bạn đã nhập sai quá nhiều lần. Hãy gửi lại mã.'
      : t('Mã chưa đúng. Bạn còn {{count}} lần thử.', { count: state.attemptsLeft });
  }
  if (state.message) return state.message;
  if (sendError && isValid) return 'Chưa gửi được mã mới. Mã đã gửi lúc nãy vẫn dùng được.';
  return delivery === 'failed' || sendError ? sendErrorMessage(sendError) : null;
}

type CodeCheck = ReturnType<typeof useCodeCheck>;

function SendingProgressRow({ channel }: { channel: 'email' | 'phone' }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const isSlow = useTakesLongerThan(true, 15_000);
  const isVerySlow = useTakesLongerThan(true, 60_000);
  const [isDismissed, setDismissed] = useState(false);
  return (
    <View accessibilityLiveRegion="polite" style={styles.row}>
      <ActivityIndicator size="small" color={colors.primary} accessibilityLabel={t('Đang gửi mã…')} />
      <TandryText style={styles.rowText}>
        {t(isSlow && channel === 'phone' ? 'Đang xác minh thiết bị trước khi gửi SMS…' : 'Đang gửi mã…')}
      </TandryText>
      <AlertDialog
        visible={isVerySlow && !isDismissed}
        title={t('Thông báo')}
        body={t(
          'Mạng đang chậm nên chưa gửi được mã. Hãy kiểm tra Wi-Fi hoặc 4G; TanDry vẫn đang tiếp tục gửi.',
        )}
        actionLabel={t('Đóng')}
        onClose={() => setDismissed(true)}
      />
    </View>
  );
}

function ResendCodeRow({ codeCheck: { state, secondsLeft, canResend, resend } }: { codeCheck: CodeCheck }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // After too many wrong codes, the screen shows when the user can request a new code.
  const countdownText = state.status === 'locked' ? 'Có thể gửi lại sau {{time}}' : 'Mã hết hạn sau {{time}}';
  return (
    <AccessiblePressable disabled={!canResend} onPress={resend} style={styles.row}>
      <TandryText style={styles.rowText}>
        {secondsLeft > 0 && !canResend
          ? t(countdownText, { time: formatCountdown(secondsLeft) })
          : t('Chưa nhận được?')}
      </TandryText>
      <TandryText style={[styles.resend, canResend && styles.canResend]}>{t('Gửi lại mã')}</TandryText>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    head: { gap: 4 },
    title: { ...figmaType.display, color: colors.text },
    subtitle: { ...figmaType.bodySmall, color: colors.muted },
    destination: { fontWeight: '800', color: colors.text },
    row: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      justifyContent: 'center',
      columnGap: 6,
      minHeight: 48,
    },
    rowText: { ...figmaType.bodySmall, color: colors.muted },
    resend: { ...figmaType.captionStrong, color: colors.text },
    canResend: { color: colors.primary },
    notice: { ...figmaType.bodySmall, color: colors.success, textAlign: 'center' },
  });
