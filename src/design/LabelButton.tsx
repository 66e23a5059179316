import { ActivityIndicator, type StyleProp, StyleSheet, type TextStyle } from 'react-native';
import { AccessiblePressable, type AccessiblePressableProps } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { isTextLarge } from './isTextLarge';
import { getTextColorStyle } from './memoizeStyle';
import { TandryText } from './TandryText';

interface LabelButtonProps
  extends Pick<AccessiblePressableProps, 'onPress' | 'disabled' | 'accessibilityLabel' | 'style'> {
  label: string;
  labelStyle?: StyleProp<TextStyle>;
  /** Reduces the font size of a long label so that it fits on one line. */
  singleLine?: boolean;
  /** The color of the label, the icon and the spinner. */
  textColor: string;
  icon?: IconName;
  /** Shows a spinner and disables the button. */
  busy?: boolean;
  busyLabel?: string;
}

/** The base of all buttons with a text label. */
export function LabelButton({
  label,
  labelStyle,
  singleLine = false,
  textColor,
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
        <ActivityIndicator size="small" color={textColor} accessibilityLabel={busyLabel} />
      ) : (
        icon && <AppIcon name={icon} size={18} color={textColor} />
      )}
      <TandryText
        {...(singleLine && !isTextLarge() && singleLineProps)}
        style={[styles.label, labelStyle, getTextColorStyle(textColor)]}
      >
        {label}
      </TandryText>
    </AccessiblePressable>
  );
}

const singleLineProps = { numberOfLines: 1, adjustsFontSizeToFit: true, minimumFontScale: 0.85 };

const styles = StyleSheet.create({
  button: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  label: { flexShrink: 1, textAlign: 'center' },
});
