/*
 * Builds list rows, a radio tile, a segmented switch, an empty state and small labels from shared
 * parts such as `TileRow` and `AccessiblePressable`. The components keep no state: a press only
 * calls the handler from the props, and the parent must pass the new value back before the display
 * changes. They share the `makeStyles` below, and background colors chosen by callers are added
 * through `getBackgroundStyle`.
 */
import type { ReactNode } from 'react';
import { Image, type ImageSourcePropType, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { getDarkThemeOutline } from './darkThemeOutline';
import { getBackgroundStyle } from './memoizeStyle';
import { convertToUppercase } from './Overline';
import { PaperArt } from './PaperArt';
import { PaperCard } from './PaperCard';
import type { MobileColors } from './palettes';
import type { PaperArtId } from './paperAssets';
import { ReceiptDivider } from './ReceiptSheet';
import { TandryText } from './TandryText';
import { RowDetails, RowTitle, TileRow } from './TileRow';
import { figmaType } from './tokens';

/**
 * Lets other modules import `PaperCard` from here too; no component below renders it.
 */
export { PaperCard };

interface FieldRowProps {
  icon: IconName;
  label: string;
  value?: string;
  trailing?: ReactNode;
  onPress?: () => void;
  /** An input that is shown instead of the value. */
  children?: ReactNode;
}

export function FieldRow({ icon, label, value, trailing, onPress, children }: FieldRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <TileRow
      tile={<AppIcon name={icon} size={20} color={colors.text} />}
      endElement={trailing}
      onPress={onPress}
      style={styles.row}
    >
      <TandryText style={styles.fieldLabel}>{label}</TandryText>
      <RowTitle input={children}>{value}</RowTitle>
    </TileRow>
  );
}

export const FieldDivider = ReceiptDivider;

interface TypeTileProps {
  icon: IconName;
  label: string;
  selected: boolean;
  /** The background color of the icon while the option is selected. */
  color?: string;
  onPress: () => void;
}

/** An option with an icon and a label. Put all options into a view with the role "radiogroup". */
export function TypeTile({ icon, label, selected, color, onPress }: TypeTileProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The order of the icon styles matters because later entries win: the base, then the selected
  // look, then the caller's `color`. If `color` is left out, `getBackgroundStyle` returns
  // `undefined`, which React Native skips, so the `pocketMint` background stays.
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityRole="radio"
      accessibilityState={{ checked: selected }}
      accessibilityLabel={label}
      style={styles.type}
    >
      <View
        style={[styles.typeIcon, selected && styles.selectedTypeIcon, selected && getBackgroundStyle(color)]}
      >
        <AppIcon name={icon} size={20} color={selected ? colors.primary : colors.text} />
      </View>
      <TandryText style={selected ? styles.selectedTypeLabel : styles.typeLabel}>{label}</TandryText>
    </AccessiblePressable>
  );
}

interface ManagementEmptyProps {
  art: PaperArtId | ImageSourcePropType;
  title: string;
  body: string;
  action?: ReactNode;
}

/**
 * A string in `art` is taken as a `PaperArt` id, anything else as a source for `Image`. A web
 * image must therefore be passed as an object with a `uri`, not as a bare string. The plain image
 * is hidden from screen readers, so the title and body must carry the meaning.
 */
export function ManagementEmpty({ art, title, body, action }: ManagementEmptyProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.empty}>
      {typeof art === 'string' ? (
        <PaperArt id={art} style={styles.emptyArt} />
      ) : (
        <Image source={art} resizeMode="contain" accessible={false} aria-hidden style={styles.emptyArt} />
      )}
      <TandryText accessibilityRole="header" style={styles.emptyTitle}>
        {title}
      </TandryText>
      <TandryText style={styles.emptyBody}>{body}</TandryText>
      {action ? <View style={styles.emptyAction}>{action}</View> : null}
    </View>
  );
}

/**
 * Accepts only a string, because the text passes through `convertToUppercase` before it is
 * rendered.
 */
export function FieldOverline({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.overline}>{convertToUppercase(children)}</TandryText>;
}

interface SegmentedProps<Value extends string> {
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChange: (value: Value) => void;
}

/**
 * The option values serve as React keys and must be unique. If `value` matches no option, no
 * segment is selected. Pressing the selected segment calls `onChange` again, so handlers must cope
 * with an unchanged value.
 */
export function Segmented<Value extends string>({ options, value, onChange }: SegmentedProps<Value>) {
  const { colors, styles, theme } = useMobileStyles(makeStyles);
  return (
    <View accessibilityRole="tablist" style={styles.segments}>
      {options.map((option) => {
        const selected = option.value === value;
        // The bar is 44 high with a padding of 4, which leaves 36 for a segment; `hitSlop` asks
        // for 6 more on each side. The segment's radius of 18 is half of 36, which makes its ends
        // round like those of the bar.
        return (
          <AccessiblePressable
            key={option.value}
            onPress={() => onChange(option.value)}
            accessibilityRole="tab"
            accessibilityState={{ selected }}
            clipFeedback={false}
            hitSlop={6}
            style={[
              styles.segment,
              selected && styles.selectedSegment,
              selected && getDarkThemeOutline(theme, colors),
            ]}
          >
            <TandryText style={selected ? styles.selectedSegmentLabel : styles.segmentLabel}>
              {option.label}
            </TandryText>
          </AccessiblePressable>
        );
      })}
    </View>
  );
}

interface ChevronRowProps {
  /** The content of the colored square next to the text, usually an icon. */
  tile: ReactNode;
  tileColor?: string;
  title: string;
  meta?: string;
  onPress?: () => void;
  disabled?: boolean;
}

export function ChevronRow({ tile, tileColor, title, meta, onPress, disabled = false }: ChevronRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // A row without a handler counts as disabled even if `disabled` is false, so it shows no chevron
  // that would promise a next screen. If `disabled` is true, an existing handler is still passed
  // on, and `TileRow` gets the flag along with it.
  const isDisabled = disabled || !onPress;
  return (
    <TileRow
      tile={tile}
      tileStyle={getBackgroundStyle(tileColor)}
      endElement={isDisabled ? null : <AppIcon name="chevron-right" size={16} color={colors.muted} />}
      onPress={onPress}
      disabled={isDisabled}
      style={styles.chevronRow}
    >
      <RowTitle>{title}</RowTitle>
      <RowDetails style={styles.chevronMeta}>{meta}</RowDetails>
    </TileRow>
  );
}

/**
 * The `figmaType` entries are spread first, so the keys after them win. The selected label styles
 * replace the normal ones instead of extending them, so a shared property such as `textAlign` must
 * be changed in both `typeLabel` and `selectedTypeLabel`.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { minHeight: 56, padding: 8, borderRadius: 14 },
    fieldLabel: { ...figmaType.tab, color: colors.muted },

    type: { width: 68, minHeight: 44, alignItems: 'center', gap: 6 },
    typeIcon: {
      width: 52,
      height: 52,
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.surface,
    },
    selectedTypeIcon: { borderWidth: 1.5, borderColor: colors.primary, backgroundColor: colors.pocketMint },
    typeLabel: { ...figmaType.tab, color: colors.text, textAlign: 'center' },
    selectedTypeLabel: { ...figmaType.tabActive, color: colors.primary, textAlign: 'center' },

    empty: { alignItems: 'center', gap: 8, paddingTop: 70, paddingHorizontal: 12 },
    emptyArt: { width: 132, height: 132 },
    emptyTitle: { ...figmaType.titleSection, color: colors.text, textAlign: 'center' },
    emptyBody: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    emptyAction: { marginTop: 8, alignItems: 'center' },

    overline: { ...figmaType.overline, color: colors.muted },

    segments: {
      flexDirection: 'row',
      alignSelf: 'stretch',
      gap: 4,
      height: 44,
      padding: 4,
      borderRadius: 22,
      backgroundColor: colors.elevated,
    },
    // The default minimum height would be too high here.
    segment: { flex: 1, minHeight: 0, alignItems: 'center', justifyContent: 'center', borderRadius: 18 },
    selectedSegment: {
      backgroundColor: colors.paper,
      boxShadow: [{ offsetX: 0, offsetY: 1, blurRadius: 3, color: '#30213314' }],
    },
    segmentLabel: { ...figmaType.captionStrong, color: colors.muted },
    selectedSegmentLabel: { ...figmaType.button, color: colors.primary },

    chevronRow: { paddingVertical: 10, paddingHorizontal: 8 },
    chevronMeta: { marginTop: 1 },
  });
