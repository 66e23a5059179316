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
import { createOnboardingRequest, getStepError, lastOnboardingStep, type OnboardingAnswers } from './answers';
import { StepBody } from './StepBody';

interface OnboardingStepsProps {
  busy: boolean;
  /** Saves the answers. The promise is rejected if this fails. */
  onFinish: (request: OnboardingRequest) => Promise<void>;
}

export function OnboardingSteps({ busy, onFinish }: OnboardingStepsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const [step, setStep] = useState(0);
  const [answers, setAnswers] = useState<OnboardingAnswers>({
    name: '',
    persona: 'Đi làm',
    goal: 'Hiểu chi tiêu',
    currency: 'VND',
    walletName: t('Tiền mặt'),
    balance: '0',
    hasAcceptedPolicy: false,
  });
  const [error, setError] = useState<string | null>(null);
  const isDoubleTap = useIsDoubleTap();
  const scrollView = useRef<ScrollView>(null);

  const goToStep = (nextStep: number) => {
    setStep(nextStep);
    scrollView.current?.scrollTo({ y: 0, animated: false });
  };

  const submitStep = async (event?: GestureResponderEvent) => {
    if (isDoubleTap(event)) return;
    const stepError = getStepError(step, answers);
    setError(stepError);
    if (stepError) return;
    if (step < lastOnboardingStep) goToStep(step + 1);
    else {
      await onFinish(createOnboardingRequest(answers)).catch(() =>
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
        <View style={styles.barSide}>
          {step > 0 ? (
            <IconButton
              icon="chevron-left"
              label={t('Quay lại')}
              disabled={busy}
              onPress={() => goToStep(step - 1)}
            />
          ) : null}
        </View>
        <OnboardingProgress step={step} />
        <View style={styles.barSide}>
          {step >= 2 && step <= 4 ? (
            <AccessiblePressable
              onPress={(event) => {
                if (!isDoubleTap(event)) goToStep(step + 1);
              }}
              style={styles.skip}
            >
              <TandryText style={styles.skipLabel}>{t('Bỏ qua')}</TandryText>
            </AccessiblePressable>
          ) : null}
        </View>
      </View>
      <TandryScrollView ref={scrollView} contentContainerStyle={styles.page}>
        <StepBody
          step={step}
          answers={answers}
          onAnswer={(patch) => setAnswers((previous) => ({ ...previous, ...patch }))}
          onSubmit={() => void submitStep()}
        />
        <View style={styles.spacer} />
        {error ? (
          <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
            {t(error)}
          </TandryText>
        ) : null}
        <FigmaButton
          label={t(step === lastOnboardingStep ? 'Bắt đầu cùng TanDry' : 'Tiếp tục')}
          fullWidth
          busy={busy}
          onPress={submitStep}
        />
      </TandryScrollView>
    </SafeAreaView>
  );
}

function OnboardingProgress({ step }: { step: number }) {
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
      style={styles.progress}
    >
      {Array.from({ length: lastOnboardingStep + 1 }, (_, dot) => (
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
    barSide: { width: 76, alignItems: 'flex-start' },
    skip: { alignSelf: 'flex-end', alignItems: 'center', justifyContent: 'center', paddingHorizontal: 8 },
    skipLabel: { ...figmaType.button, color: colors.primary },
    progress: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: colors.border },
    currentDot: { width: 20, backgroundColor: colors.primary },
    page: { flexGrow: 1, paddingHorizontal: paperSpace.screen, paddingTop: 24 },
    spacer: { flexGrow: 1, minHeight: 24 },
    error: { ...figmaType.bodyStrong, marginBottom: 12, color: colors.expense },
  });
