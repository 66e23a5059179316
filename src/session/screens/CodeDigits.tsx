import { type ReactNode, useRef, useState } from 'react';
import { Pressable, StyleSheet, TextInput, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { useTrackFocusedScrollView } from '@/src/design/keyboard';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { otpLength, sanitizeOtpInput } from '../otpState';

/** A box that looks like a receipt and contains the field for the code. */
export function CodeCard({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.wrapper}>
      <PaperArt id="receiptNote" style={styles.art} />
      <ReceiptSheet style={styles.card}>{children}</ReceiptSheet>
    </View>
  );
}

interface CodeDigitsProps {
  value: string;
  /** Called when the user edits the code. */
  onChange: (digits: string) => void;
  onSubmit: () => void;
  error?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

/** Shows each digit of the code in its own box. The user can also paste the whole code. */
export function CodeDigits({
  value,
  onChange,
  onSubmit,
  error = false,
  disabled = false,
  autoFocus = true,
}: CodeDigitsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  const input = useRef<TextInput>(null);
  const [isFocused, setFocused] = useState(false);
  const rememberScrollView = useTrackFocusedScrollView();
  const isCodeComplete = value.length === otpLength;
  /** True after a wrong code. The next digit then starts a new code. */
  const isRejected = error && isCodeComplete;
  const handleChange = (text: string) =>
    onChange(sanitizeOtpInput(isRejected ? getAddedDigits(value, text) : text));
  return (
    <Pressable accessible={false} tabIndex={-1} onPress={() => input.current?.focus()} style={styles.cells}>
      {Array.from({ length: otpLength }, (_, index) => {
        const isActive = isFocused && !disabled && index === value.length;
        const digit = value[index];
        return (
          <View
            key={index}
            aria-hidden
            style={[styles.cell, digit && styles.filled, isActive && styles.active, error && styles.wrong]}
          >
            {isActive ? <View style={styles.caret} /> : <TandryText style={styles.digit}>{digit}</TandryText>}
          </View>
        );
      })}
      <TextInput
        ref={input}
        accessibilityLabel={t('Mã xác thực 6 số')}
        value={value}
        onChangeText={handleChange}
        onSubmitEditing={onSubmit}
        onFocus={() => {
          setFocused(true);
          rememberScrollView();
        }}
        onBlur={() => setFocused(false)}
        autoFocus={autoFocus}
        editable={!disabled}
        // The length isn't limited while the user enters the code, because a pasted code may contain spaces.
        maxLength={isCodeComplete && !isRejected ? otpLength : undefined}
        keyboardType="number-pad"
        autoComplete="one-time-code"
        textContentType="oneTimeCode"
        importantForAutofill="yes"
        caretHidden
        style={styles.input}
      />
    </Pressable>
  );
}

/** Returns only the characters that the user has added to the code. */
function getAddedDigits(code: string, text: string): string {
  if (text.length <= code.length) return text;
  let firstDifferenceIndex = 0;
  while (text[firstDifferenceIndex] === code[firstDifferenceIndex]) firstDifferenceIndex += 1;
  return text.slice(firstDifferenceIndex, firstDifferenceIndex + text.length - code.length);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    wrapper: { marginTop: 76 },
    // The picture is partly hidden behind the receipt.
    art: { position: 'absolute', top: -92, right: 4, width: 104, height: 104 },
    card: { gap: 16, padding: 20, paddingBottom: 4 },

    cells: { flexDirection: 'row', justifyContent: 'space-between', gap: 6 },
    cell: {
      flexShrink: 1,
      width: 40,
      height: 52,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 12,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.elevated,
    },
    filled: { backgroundColor: colors.paper },
    active: { borderWidth: 2, borderColor: colors.primary, backgroundColor: colors.paper },
    wrong: { borderColor: colors.expense },
    digit: { ...figmaType.display, color: colors.text },
    caret: { width: 2, height: 22, borderRadius: 1, backgroundColor: colors.primary },
    input: {
      ...StyleSheet.absoluteFill,
      opacity: 0.01,
      color: 'transparent',
      // With a smaller font, browsers would zoom in when the user selects the field.
      fontSize: 16,
    },
  });
