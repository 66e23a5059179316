import { useEffect, useRef, useState } from 'react';
import { type GestureResponderEvent, type ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { IconButton } from '@/src/design/IconButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperSpace } from '@/src/design/tokens';
import { useIsDoubleTap } from '@/src/design/useIsDoubleTap';
import { useTranslation } from '@/src/i18n/translator';
import type { OnboardingRequest } from '@/src/ledger/writeRequests';
import { onBackButton } from '@/src/platform/device';
import { type Answers, lastStep, onboardingRequest, stepIssue } from './answers';
import { StepBody } from './StepBody';

interface OnboardingStepsProps {
  busy: boolean;
  /** Fails when the answers could not be saved. */
  onFinish: (request: OnboardingRequest) => Promise<void>;
}

export function OnboardingSteps({ busy, onFinish }: OnboardingStepsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const [step, setStep] = useState(0);
  const [answers, setAnswers] = useState<Answers>({
    name: '',
    persona: 'Đi làm',
    goal: 'Hiểu chi tiêu',
    currency: 'VND',
    walletName: t('Tiền mặt'),
    balance: '0',
    consent: false,
  });
  const [error, setError] = useState<string | null>(null);
  const isSecondTap = useIsDoubleTap();
  const page = useRef<ScrollView>(null);

  const moveTo = (next: number) => {
    setStep(next);
    page.current?.scrollTo({ y: 0, animated: false });
  };

  const next = async (press?: GestureResponderEvent) => {
    if (isSecondTap(press)) return;
    const issue = stepIssue(step, answers);
    setError(issue);
    if (issue) return;
    if (step < lastStep) moveTo(step + 1);
    else {
      await onFinish(onboardingRequest(answers)).catch(() =>
        setError('Chưa lưu được lựa chọn. Hãy kiểm tra kết nối và thử lại.'),
      );
    }
  };

  useEffect(() => {
    if (step === 0) return;
    return onBackButton(() => {
      if (!busy) setStep(step - 1);
      return true;
    });
  }, [step, busy]);

  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.bar}>
        <View style={styles.side}>
          {step > 0 ? (
            <IconButton
              icon="chevron-left"
              label={t('Quay lại')}
              disabled={busy}
              onPress={() => moveTo(step - 1)}
            />
          ) : null}
        </View>
        <Progress step={step} />
        <View style={styles.side}>
          {step >= 2 && step <= 4 ? (
            <AccessiblePressable
              onPress={(press) => {
                if (!isSecondTap(press)) moveTo(step + 1);
              }}
              style={styles.skip}
            >
              <TandryText style={styles.skipLabel}>{t('Bỏ qua')}</TandryText>
            </AccessiblePressable>
          ) : null}
        </View>
      </View>
      <TandryScrollView ref={page} contentContainerStyle={styles.page}>
        <StepBody
          step={step}
          answers={answers}
          onAnswer={(given) => setAnswers((held) => ({ ...held, ...given }))}
          onSubmit={() => void next()}
        />
        <View style={styles.space} />
        {error ? (
          <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
            {t(error)}
          </TandryText>
        ) : null}
        <FigmaButton
          label={t(step === lastStep ? 'Bắt đầu cùng TanDry' : 'Tiếp tục')}
          fullWidth
          busy={busy}
          onPress={next}
        />
      </TandryScrollView>
    </SafeAreaView>
  );
}

function Progress({ step }: { step: number }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={t('Tiến độ thiết lập {{step}} trên 8', { step: step + 1 })}
      aria-valuemin={1}
      aria-valuemax={8}
      aria-valuenow={step + 1}
      style={styles.dots}
    >
      {Array.from({ length: lastStep + 1 }, (_, dot) => (
        <View key={dot} style={[styles.dot, dot === step && styles.currentDot]} />
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    bar: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      minHeight: 56,
      paddingHorizontal: 12,
    },
    side: { width: 76, alignItems: 'flex-start' },
    skip: { alignSelf: 'flex-end', alignItems: 'center', justifyContent: 'center', paddingHorizontal: 8 },
    skipLabel: { ...figmaType.button, color: colors.primary },
    dots: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: colors.border },
    currentDot: { width: 20, backgroundColor: colors.primary },
    page: { flexGrow: 1, paddingHorizontal: paperSpace.screen, paddingTop: 24 },
    space: { flexGrow: 1, minHeight: 24 },
    error: { ...figmaType.bodyStrong, marginBottom: 12, color: colors.expense },
  });
