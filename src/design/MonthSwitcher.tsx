/*
 * Shows the name of a month between two arrow buttons. It doesn't know which month it displays:
 * the parent supplies the finished label, calculates the new month when an arrow is pressed and
 * passes the new label back. The size selects the layout, the arrow style and the icon size
 * together.
 */
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

interface MonthSwitcherProps {
  /** The name of the displayed month. */
  label: string;
  onPrev: () => void;
  onNext: () => void;
  /** Called when the user presses the name of the month. */
  onLabel?: () => void;
  prevLabel: string;
  /**
   * Screen readers read this name for the right arrow, since the arrow itself shows only an icon.
   */
  nextLabel: string;
  /** Where the component is used: in a row, above a calendar, or as a page heading. */
  size?: 'inline' | 'calendar' | 'page';
  disabled?: boolean;
  /** Disables the button for the next month. */
  isLastMonth?: boolean;
}

/**
 * Each size needs an entry here and a style named after it, such as "pageArrow" for "page".
 */
const iconSizes = { inline: 20, calendar: 16, page: 22 };

/** Shows a month, with buttons for the previous and next month. */
export function MonthSwitcher({
  label,
  onPrev,
  onNext,
  onLabel,
  prevLabel,
  nextLabel,
  size = 'inline',
  disabled = false,
  isLastMonth = false,
}: MonthSwitcherProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The dimming is on a wrapper around the button, so it covers the border and the background as
  // well as the icon. The style for the size comes after the shared one, which lets the calendar
  // arrow replace the background color.
  const renderArrow = (icon: IconName, name: string, onPress: () => void, isDisabled: boolean) => (
    <View style={isDisabled && styles.disabledArrow}>
      <AccessiblePressable
        accessibilityLabel={name}
        disabled={isDisabled}
        onPress={onPress}
        style={[styles.arrow, styles[`${size}Arrow`]]}
      >
        <AppIcon name={icon} size={iconSizes[size]} color={colors.text} />
      </AccessiblePressable>
    </View>
  );
  // In a row, the name is cut to one line to save space; the other sizes can wrap. On a page the
  // name is a heading, and the polite live region lets a screen reader announce the new month
  // without interrupting other speech.
  const monthLabel = (
    <TandryText
      numberOfLines={size === 'inline' ? 1 : undefined}
      {...(size === 'page' && { accessibilityRole: 'header', accessibilityLiveRegion: 'polite' })}
      style={[styles.label, size === 'page' && styles.pageLabel]}
    >
      {label}
    </TandryText>
  );
  return (
    <View style={size === 'inline' ? styles.inline : styles.wide}>
      {renderArrow('chevron-left', prevLabel, onPrev, disabled)}
      {onLabel ? (
        <AccessiblePressable onPress={onLabel} disabled={disabled} style={styles.month}>
          {monthLabel}
        </AccessiblePressable>
      ) : (
        monthLabel
      )}
      {renderArrow('chevron-right', nextLabel, onNext, disabled || isLastMonth)}
    </View>
  );
}

/**
 * The wide layout pushes the arrows to the outer edges, while the inline layout keeps them next to
 * the name. `flexShrink` lets a long name give way, so that the arrows keep their size.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    inline: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 4 },
    wide: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
    arrow: {
      alignItems: 'center',
      justifyContent: 'center',
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    inlineArrow: { width: 36, height: 36, borderRadius: 18 },
    calendarArrow: { width: 32, height: 32, borderRadius: 16, backgroundColor: colors.paper },
    pageArrow: { width: 44, height: 44, borderRadius: 22 },
    disabledArrow: { opacity: 0.4 },
    month: { flexShrink: 1, justifyContent: 'center', paddingHorizontal: 8 },
    label: { ...figmaType.bodyStrong, flexShrink: 1, color: colors.text, textAlign: 'center' },
    pageLabel: figmaType.titleSection,
  });
