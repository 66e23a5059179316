import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { useMobileStyles } from './appearance';
import { figmaShadow } from './figmaShadow';
import type { MobileColors } from './palettes';
import { figmaRadii } from './tokens';

/** A sheet of paper torn off at the bottom, like a till receipt. */
export function ReceiptSheet({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.sheet}>
      <View style={[styles.body, style]}>
        {/* Ends where the teeth begin, so that the ground shows between them. */}
        <View style={styles.paper} />
        {children}
        <ReceiptEdge />
      </View>
    </View>
  );
}

const tooth = { width: 10, height: 8 };
const edge = { height: 11, overhang: 7 };

/** Teeth that stand side by side from the left end to past the right one. */
function teethPath(width: number, top: number): string {
  const count = Math.ceil(width / tooth.width) + 1;
  return `M0 ${top}${`l${tooth.width / 2} ${tooth.height}l${tooth.width / 2} ${-tooth.height}`.repeat(count)}z`;
}

/** The torn edge along a block of paper. It covers the block's last 4 and hangs 7 over. */
export function ReceiptEdge({
  direction = 'bottom',
  color,
}: {
  direction?: 'top' | 'bottom';
  color?: string;
}) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // No block is wider than the window, and the strip cuts what is too much: nothing to measure, nothing to wait for.
  const { width } = useWindowDimensions();
  return (
    <View aria-hidden style={[styles.edge, styles[direction]]}>
      <Svg width={width + 2 * tooth.width} height={edge.height}>
        <Path d={teethPath(width, 2.5)} fill={`${colors.text}2E`} />
        <Path d={teethPath(width, 1.2)} fill={`${colors.text}14`} />
        <Path d={teethPath(width, 0)} fill={color ?? colors.paper} />
      </Svg>
    </View>
  );
}

/** The dashed line between the lines of a receipt; it takes no height of its own. */
export function ReceiptDivider() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View aria-hidden style={styles.divider}>
      <View style={styles.dashes}>
        <View style={styles.dashedBox} />
      </View>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    // Keeps what follows clear of the edge.
    sheet: { alignSelf: 'stretch', marginBottom: 8 },
    body: { gap: 8 },
    paper: {
      ...StyleSheet.absoluteFill,
      // Or it would lie on a text field in a browser.
      zIndex: -1,
      bottom: edge.height - edge.overhang,
      borderTopLeftRadius: figmaRadii.receipt,
      borderTopRightRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    edge: {
      position: 'absolute',
      left: 0,
      right: 0,
      height: edge.height,
      overflow: 'hidden',
      pointerEvents: 'none',
    },
    bottom: { bottom: -edge.overhang },
    top: { top: -edge.overhang, transform: [{ scaleY: -1 }] },
    divider: { height: 0, alignSelf: 'stretch' },
    // Android dashes only boxes with a line on all four sides, so one side of a box is shown.
    dashes: { position: 'absolute', top: -0.75, left: 0, right: 0, height: 1.5, overflow: 'hidden' },
    dashedBox: {
      height: 6,
      marginHorizontal: -3,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.border,
    },
  });
