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
import type { ForecastWords } from './useForecastTexts';

interface PurchaseCardProps {
  text: string;
  onChange: (text: string) => void;
  currency: string;
  /** How the month ends after the purchase. */
  scenario: MonthForecast | null;
  words: ForecastWords;
  scrollTo: (y: number) => void;
}

/** What would a purchase today do to the end of the month? */
export function PurchaseCard({ text, onChange, currency, scenario, words, scrollTo }: PurchaseCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t, money } = words;
  const [focused, setFocused] = useState(false);
  const top = useRef(0);
  useEffect(() => {
    if (!focused) return;
    let scrolling: ReturnType<typeof setTimeout>;
    const shown = Keyboard.addListener('keyboardDidShow', () => {
      scrolling = setTimeout(() => scrollTo(Math.max(0, top.current - 12)), afterReveal);
    });
    return () => {
      shown.remove();
      clearTimeout(scrolling);
    };
  }, [focused, scrollTo]);

  const status = scenario && words.status(scenario);
  return (
    <View
      onLayout={(event) => {
        top.current = event.nativeEvent.layout.y;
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
        {/* There from the start, or a screen reader would miss its first words. */}
        <View accessibilityLiveRegion="polite" style={scenario ? styles.result : styles.noResult}>
          {scenario && status ? (
            <>
              <TandryText style={styles.outcome}>
                {t('scenarioResult', { amount: money(scenario.expected) })}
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

/** The scroll view lifts the field above the keyboard first; both at once would fight. */
const afterReveal = 120;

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
    // Takes back the gap above it.
    noResult: { marginTop: -8 },
    outcome: { ...figmaType.bodyStrong, color: colors.text },
    clear: { alignSelf: 'flex-start', paddingHorizontal: 0 },
  });
