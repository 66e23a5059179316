/*
 * Builds the form rows of the sign-in screens: a card, a labeled text field and a password version
 * of that field. The password row is the ordinary row with fixed input settings and a toggle in
 * its trailing slot, so a change to the ordinary row affects both. Focus is kept as local state to
 * color the label and hide the placeholder, while the text itself belongs to the caller.
 */
import { type ReactNode, useImperativeHandle, useRef, useState } from 'react';
import { Pressable, StyleSheet, type TextInput, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** A box with rounded corners around the fields of a form. */
export function AuthCard({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={styles.card}>{children}</View>;
}

/**
 * Props that AuthFieldRow doesn't pick out by name go on to the text input unchanged, such as
 * value or keyboardType.
 */
interface AuthFieldRowProps extends TandryTextInputProps {
  /** The translation key of the label. */
  label: string;
  /**
   * Ignored when phonePrefix is a non-empty string.
   */
  icon?: IconName;
  /** The start of the phone number, such as "+84". It is shown in place of the icon. */
  phonePrefix?: string;
  /**
   * Colors the background, the label and the icon. It shows no message, so the caller has to
   * explain the error.
   */
  invalid?: boolean;
  trailing?: ReactNode;
}

/** A text field with a label. */
export function AuthFieldRow({
  ref,
  label,
  icon,
  phonePrefix,
  invalid = false,
  trailing,
  placeholder,
  onFocus,
  onBlur,
  ...input
}: AuthFieldRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // The row needs its own ref to focus the input when the user presses beside it, even if the
  // caller passes no ref.
  const field = useRef<TextInput>(null);
  // Gives the caller the same TextInput that field holds. The input is rendered every time, so
  // current is set by the time this runs on commit.
  useImperativeHandle(ref, () => field.current!);
  const [isFocused, setFocused] = useState(false);
  // The outer Pressable only enlarges the touch area. It isn't accessible itself, so that screen
  // readers reach the input and the trailing button separately. In the label's style list the
  // invalid color comes last, so a field that is both focused and invalid shows the warning color.
  // The input's own props follow the spread, so they win over the caller's.
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      onPress={() => field.current?.focus()}
      style={[styles.row, invalid && styles.invalidRow]}
    >
      {phonePrefix ? (
        <View style={styles.prefix}>
          <TandryText style={styles.prefixText}>{phonePrefix}</TandryText>
          <View style={styles.badge}>
            <AppIcon name="chevron-down" size={12} color={colors.muted} />
          </View>
        </View>
      ) : (
        icon && <AppIcon name={icon} size={20} color={invalid ? colors.warning : colors.muted} />
      )}
      <View style={styles.texts}>
        <TandryText style={[styles.label, isFocused && styles.focusedLabel, invalid && styles.invalidLabel]}>
          {t(label)}
        </TandryText>
        <TandryTextInput
          {...input}
          ref={field}
          borderless
          accessibilityLabel={t(label)}
          placeholder={placeholder && !isFocused ? t(placeholder) : undefined}
          onFocus={(event) => {
            // onFocus was taken out of the input props because this handler replaces it, so the
            // caller's handler must be called here.
            setFocused(true);
            onFocus?.(event);
          }}
          onBlur={(event) => {
            setFocused(false);
            onBlur?.(event);
          }}
          style={styles.input}
        />
      </View>
      {trailing}
    </Pressable>
  );
}

/** A password field with a button that shows or hides the password. */
export function AuthPasswordRow(props: Omit<AuthFieldRowProps, 'icon' | 'trailing'>) {
  // Starts hidden each time the row mounts.
  const [isVisible, setVisible] = useState(false);
  // The fixed props follow the spread, so a caller can't override secureTextEntry or the keyboard.
  // The keyboard type changes together with the visibility.
  return (
    <AuthFieldRow
      {...props}
      icon="lock-outline"
      autoCapitalize="none"
      autoCorrect={false}
      secureTextEntry={!isVisible}
      keyboardType={isVisible ? 'visible-password' : 'default'}
      trailing={<PasswordVisibilityToggle visible={isVisible} onToggle={() => setVisible(!isVisible)} />}
    />
  );
}

function PasswordVisibilityToggle({ visible, onToggle }: { visible: boolean; onToggle: () => void }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // The label and the icon name what a press will do, not the current state: a visible password
  // gets "Ẩn mật khẩu" and the crossed-out eye.
  return (
    <AccessiblePressable
      accessibilityLabel={t(visible ? 'Ẩn mật khẩu' : 'Hiện mật khẩu')}
      hitSlop={8}
      onPress={onToggle}
      style={styles.toggle}
    >
      <AppIcon name={visible ? 'eye-off-outline' : 'eye-outline'} size={20} color={colors.muted} />
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      padding: 8,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      minHeight: 56,
      paddingVertical: 8,
      paddingHorizontal: 12,
      borderRadius: 12,
    },
    invalidRow: { backgroundColor: colors.warningSurface },
    prefix: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    prefixText: { ...figmaType.bodyStrong, color: colors.text },
    badge: {
      width: 16,
      height: 16,
      borderRadius: 8,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    texts: { flex: 1, minWidth: 1 },
    label: { ...figmaType.micro, fontSize: 11, lineHeight: 16, color: colors.muted },
    focusedLabel: { color: colors.primary },
    invalidLabel: { color: colors.warning },
    input: { minHeight: 28, paddingVertical: 2, paddingHorizontal: 0 },
    toggle: { alignItems: 'center', justifyContent: 'center' },
  });
