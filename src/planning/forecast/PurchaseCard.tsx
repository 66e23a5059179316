import { useEffect, useRef, useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import { PaperCard } from '@/src/design/managementComponents';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType, paperControl, paperShape } from '@/src/design/tokens';
import type { MonthForecast } from './monthForecast';
import type { ForecastTexts } from './useForecastTexts';

interface PurchaseCardProps {
  text: string;
  onChange: (text: string) => void;
  currency: string;
  /** The forecast after the purchase, or null if no amount was entered. */
  scenario: MonthForecast | null;
  texts: ForecastTexts;
  scrollTo: (y: number) => void;
}

/** Lets the user enter a planned purchase, and shows how it changes the balance. */
export function PurchaseCard({ text, onChange, currency, scenario, texts, scrollTo }: PurchaseCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, formatAmount } = texts;
  const [focused, setFocused] = useState(false);
  const cardTop = useRef(0);
  useEffect(() => {
    if (!focused) return;
    let scrollTimer: ReturnType<typeof setTimeout>;
    const keyboardListener = Keyboard.addListener('keyboardDidShow', () => {
      scrollTimer = setTimeout(() => scrollTo(Math.max(0, cardTop.current - 12)), scrollDelayMs);
    });
    return () => {
      keyboardListener.remove();
      clearTimeout(scrollTimer);
    };
  }, [focused, scrollTo]);

  const status = scenario && texts.describeStatus(scenario);
  return (
    <View
      onLayout={(event) => {
        cardTop.current = event.nativeEvent.layout.y;
      }}
    >
      <PaperCard style={styles.card}>
        <TandryText accessibilityRole="header" style={styles.title}>
          {t('scenarioTitle')}
        </TandryText>
        <TandryText style={styles.caption}>{t('scenarioHint')}</TandryText>
        <View style={[styles.field, focused && styles.focused]}>
          <TandryTextInput
            money
            borderless
            value={text}
            onChangeText={onChange}
            accessibilityLabel={t('scenarioAmount')}
            placeholder={t('scenarioAmount')}
            keyboardType="number-pad"
            returnKeyType="done"
            onSubmitEditing={Keyboard.dismiss}
            onFocus={() => setFocused(true)}
            onBlur={() => setFocused(false)}
            style={styles.input}
          />
          <TandryText style={styles.currency}>{currency === 'VND' ? '₫' : currency}</TandryText>
        </View>
        {/* Screen readers only announce the result if this element already exists. */}
        <View accessibilityLiveRegion="polite" style={scenario ? styles.result : styles.hidden}>
          {scenario && status ? (
            <>
              <TandryText style={styles.resultText}>
                {t('scenarioResult', { amount: formatAmount(scenario.expected) })}
              </TandryText>
              {status.tone === 'warning' ? <Chip {...status} /> : null}
            </>
          ) : null}
        </View>
        {scenario ? (
          <FigmaButton
            variant="text"
            size="medium"
            label={t('scenarioClear')}
            onPress={() => {
              onChange('');
              Keyboard.dismiss();
            }}
            style={styles.clear}
          />
        ) : null}
      </PaperCard>
    </View>
  );
}

/** The time until the text field has moved above the keyboard. */
const scrollDelayMs = 120;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 8, paddingVertical: 16, paddingHorizontal: 16 },
    title: { ...figmaType.titleSection, color: colors.text },
    caption: { ...figmaType.bodySmall, color: colors.muted },
    field: {
      flexDirection: 'row',
      alignItems: 'center',
      minHeight: paperControl.height,
      padding: 1,
      paddingRight: 15,
      borderWidth: 1,
      borderRadius: paperShape.input,
      borderColor: colors.border,
      backgroundColor: colors.canvas,
    },
    focused: { padding: 0, paddingRight: 14, borderWidth: 2, borderColor: colors.primary },
    input: { flex: 1, minWidth: 1 },
    currency: { ...figmaType.bodyStrong, color: colors.muted },
    result: { gap: 8 },
    // Removes the gap above an empty result.
    hidden: { marginTop: -8 },
    resultText: { ...figmaType.bodyStrong, color: colors.text },
    clear: { alignSelf: 'flex-start', paddingHorizontal: 0 },
  });
