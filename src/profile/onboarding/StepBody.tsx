import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { PaperCard } from '@/src/design/managementComponents';
import { Overline } from '@/src/design/Overline';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { SelectIndicator } from '@/src/design/SelectIndicator';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { WholeAmountsHint } from '@/src/design/WholeAmountsHint';
import { useTranslation } from '@/src/i18n/translator';
import { goalChoices, mainCurrencies, type OnboardingAnswers, personaChoices } from './answers';
import { Choices, Field, Step } from './stepComponents';

interface StepBodyProps {
  step: number;
  answers: OnboardingAnswers;
  onAnswer: (patch: Partial<OnboardingAnswers>) => void;
  /** Called when the user presses "next" on the keyboard. */
  onSubmit: () => void;
}

export function StepBody({ step, answers, onAnswer, onSubmit }: StepBodyProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  switch (step) {
    case 0:
      return (
        <Step
          title={t('Giữ từng chi tiêu. Gom từng kỷ niệm.')}
          description={t('TanDry giúp bạn quét hóa đơn, hiểu dòng tiền và xây thói quen tài chính tốt hơn.')}
        >
          <PaperArt id="bloom" style={styles.bloom} />
        </Step>
      );
    case 1:
      return (
        <Step title={t('Mình gọi bạn là gì?')} description={t('TanDry dùng tên này để chào bạn mỗi ngày.')}>
          <PaperCard style={styles.card}>
            <Overline>{t('TÊN HIỂN THỊ')}</Overline>
            <TandryTextInput
              value={answers.name}
              onChangeText={(name) => onAnswer({ name })}
              autoCapitalize="words"
              placeholder={t('Tên hiển thị')}
              accessibilityLabel={t('Tên hiển thị')}
              returnKeyType="next"
              onSubmitEditing={onSubmit}
              style={styles.name}
            />
            <TandryText style={styles.hint}>{t('Tên thật hay biệt danh đều được.')}</TandryText>
          </PaperCard>
        </Step>
      );
    case 2:
      return (
        <Step title={t('Nhịp sống của bạn')} description={t('Chọn nhóm gần nhất với hoàn cảnh hiện tại.')}>
          <Choices
            values={personaChoices}
            selected={answers.persona}
            onSelect={(persona) => onAnswer({ persona })}
          />
        </Step>
      );
    case 3:
      return (
        <Step
          title={t('Mục tiêu chính')}
          description={t('TanDry sẽ ưu tiên thông tin liên quan tới mục tiêu này.')}
        >
          <Choices values={goalChoices} selected={answers.goal} onSelect={(goal) => onAnswer({ goal })} />
        </Step>
      );
    case 4:
      return (
        <Step title={t('Đơn vị tiền tệ')} description={t('Bạn có thể thay đổi lựa chọn này sau.')}>
          <Choices
            values={mainCurrencies}
            selected={answers.currency}
            onSelect={(currency) => onAnswer({ currency })}
          />
        </Step>
      );
    case 5:
      return (
        <Step
          title={t('Tạo ví đầu tiên')}
          description={t('Ví có thể là tiền mặt, tài khoản ngân hàng hoặc quỹ riêng.')}
        >
          <Field
            value={answers.walletName}
            onChangeText={(walletName) => onAnswer({ walletName })}
            placeholder={t('Tên ví')}
            returnKeyType="next"
            onSubmitEditing={onSubmit}
          />
        </Step>
      );
    case 6:
      return (
        <Step title={t('Số dư hiện tại')} description={t('Nhập số dư để báo cáo bắt đầu đúng từ hôm nay.')}>
          <Field
            money
            selectTextOnFocus
            value={answers.balance}
            onChangeText={(balance) => onAnswer({ balance })}
            keyboardType="number-pad"
            placeholder={t('Số dư')}
            returnKeyType="next"
            onSubmitEditing={onSubmit}
          />
          <WholeAmountsHint currency={answers.currency} />
        </Step>
      );
    default:
      return (
        <Step
          title={t('Sẵn sàng bắt đầu')}
          description={t('{{name}}, bạn sẽ bắt đầu với ví “{{wallet}}”.', {
            name: answers.name,
            wallet: answers.walletName,
          })}
        >
          <AccessiblePressable
            accessibilityRole="checkbox"
            accessibilityLabel={t('Đồng ý lưu và đồng bộ dữ liệu tài chính')}
            accessibilityState={{ checked: answers.hasAcceptedPolicy }}
            onPress={() => onAnswer({ hasAcceptedPolicy: !answers.hasAcceptedPolicy })}
            style={styles.consent}
          >
            <SelectIndicator shape="square" checked={answers.hasAcceptedPolicy} />
            <TandryText style={styles.consentText}>
              {t('Tôi hiểu dữ liệu tài chính sẽ được lưu và đồng bộ an toàn theo cài đặt của mình.')}
            </TandryText>
          </AccessiblePressable>
        </Step>
      );
  }
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bloom: { width: 160, height: 160, alignSelf: 'center' },
    card: { gap: 10, paddingVertical: 18, paddingHorizontal: 18 },
    name: { ...figmaType.amountHero },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    consent: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    consentText: { ...figmaType.bodySmall, flex: 1, color: colors.text },
  });
