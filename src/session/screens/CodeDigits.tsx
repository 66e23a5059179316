import { type ReactNode, useRef, useState } from 'react';
import { Pressable, StyleSheet, TextInput, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { useFocusPlace } from '@/src/design/keyboard';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { otpLength, sanitizeOtpInput } from '../otpState';

/** The torn-off slip that holds the code. */
export function CodeCard({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.place}>
      <PaperArt id="receiptNote" style={styles.art} />
      <ReceiptSheet style={styles.card}>{children}</ReceiptSheet>
    </View>
  );
}

interface CodeDigitsProps {
  value: string;
  /** Gets the digits of what was typed or pasted, at most six. */
  onChange: (digits: string) => void;
  onSubmit: () => void;
  error?: boolean;
  disabled?: boolean;
  autoFocus?: boolean;
}

/**
 * Six cells that mirror one unseen input over them: so the phone can paste and fill in the whole code, and
 * screen readers meet one field.
 */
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
  const [focused, setFocused] = useState(false);
  const tellPlace = useFocusPlace();
  const full = value.length === otpLength;
  /** A full field would take no digit: after a refused code the next one begins anew. */
  const refused = error && full;
  const change = (text: string) => onChange(sanitizeOtpInput(refused ? newDigits(value, text) : text));
  return (
    <Pressable accessible={false} tabIndex={-1} onPress={() => input.current?.focus()} style={styles.cells}>
      {Array.from({ length: otpLength }, (_, index) => {
        const active = focused && !disabled && index === value.length;
        const digit = value[index];
        return (
          <View
            key={index}
            aria-hidden
            style={[styles.cell, digit && styles.filled, active && styles.active, error && styles.wrong]}
          >
            {active ? <View style={styles.caret} /> : <TandryText style={styles.digit}>{digit}</TandryText>}
          </View>
        );
      })}
      <TextInput
        ref={input}
        accessibilityLabel={t('Mã xác thực 6 số')}
        value={value}
        onChangeText={change}
        onSubmitEditing={onSubmit}
        onFocus={() => {
          setFocused(true);
          tellPlace();
        }}
        onBlur={() => setFocused(false)}
        autoFocus={autoFocus}
        editable={!disabled}
        // Until it is full, a code may be pasted with blanks around it, which must not push out a digit.
        maxLength={full && !refused ? otpLength : undefined}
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

/** What was added to a full code, wherever the unseen caret stood; a shorter text is a correction. */
function newDigits(code: string, text: string): string {
  if (text.length <= code.length) return text;
  let start = 0;
  while (text[start] === code[start]) start += 1;
  return text.slice(start, start + text.length - code.length);
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    place: { marginTop: 76 },
    // Its seal stands free above the card.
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
      // A small text would let the browser zoom in on the field.
      fontSize: 16,
    },
  });
