import { ActivityIndicator, type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { AccessiblePressable, type AccessiblePressableProps } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { isTextLarge } from './isTextLarge';
import { textColorStyle } from './memoizeStyle';
import { TandryText } from './TandryText';

interface LabelButtonProps
  extends Pick<AccessiblePressableProps, 'onPress' | 'disabled' | 'accessibilityLabel' | 'style'> {
  label: string;
  labelStyle?: StyleProp<TextStyle>;
  /** The label gets a little smaller rather than take a second line, unless letters are large. */
  oneLine?: boolean;
  /** Of the label, the icon and the spinner. */
  ink: string;
  icon?: IconName;
  /** Work is under way: a spinner, and no second press. */
  busy?: boolean;
  busyLabel?: string;
}

/** The body of every button that says in words what it does. Its look is the caller's. */
export function LabelButton({
  label,
  labelStyle,
  oneLine = false,
  ink,
  icon,
  busy = false,
  busyLabel = label,
  disabled,
  style,
  ...props
}: LabelButtonProps) {
  return (
    <AccessiblePressable
      {...props}
      disabled={disabled || busy}
      accessibilityState={{ busy }}
      style={(state) => [styles.button, typeof style === 'function' ? style(state) : style]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={ink} accessibilityLabel={busyLabel} />
      ) : (
        icon && <AppIcon name={icon} size={18} color={ink} />
      )}
      <TandryText
        {...(oneLine && !isTextLarge() && fitting)}
        style={[styles.label, labelStyle, textColorStyle(ink)]}
      >
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

const fitting = { numberOfLines: 1, adjustsFontSizeToFit: true, minimumFontScale: 0.85 };

const styles = StyleSheet.create({
  button: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  label: { flexShrink: 1, textAlign: 'center' },
});
