import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { useMobileStyles } from './appearance';
import { figmaShadow } from './figmaShadow';
import type { MobileColors } from './palettes';
import { figmaRadii } from './tokens';

/** A card with a torn bottom edge, like a printed receipt. */
export function ReceiptSheet({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.sheet}>
      <View style={[styles.body, style]}>
        {/* The background of the card, without the torn edge. */}
        <View style={styles.paper} />
        {children}
        <ReceiptEdge />
      </View>
    </View>
  );
}

const paperToothSize = { width: 10, height: 8 };
const tornEdgeSize = { height: 11, overhang: 7 };

/** Returns the SVG path of a zigzag edge. */
function createTornEdgePath(width: number, top: number): string {
  const toothCount = Math.ceil(width / paperToothSize.width) + 1;
  return `M0 ${top}${`l${paperToothSize.width / 2} ${paperToothSize.height}l${paperToothSize.width / 2} ${-paperToothSize.height}`.repeat(toothCount)}z`;
}

/** The torn edge at the top or bottom of a receipt. */
export function ReceiptEdge({
  direction = 'bottom',
  color,
}: {
  direction?: 'top' | 'bottom';
  color?: string;
}) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // The edge is as wide as the window, because the width of the card is unknown.
  const { width } = useWindowDimensions();
  return (
    <View aria-hidden style={[styles.edge, styles[direction]]}>
      <Svg width={width + 2 * paperToothSize.width} height={tornEdgeSize.height}>
        <Path d={createTornEdgePath(width, 2.5)} fill={`${colors.text}2E`} />
        <Path d={createTornEdgePath(width, 1.2)} fill={`${colors.text}14`} />
        <Path d={createTornEdgePath(width, 0)} fill={color ?? colors.paper} />
      </Svg>
    </View>
  );
}

/** A dashed line between two rows. It adds no space between them. */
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
    // Leaves space for the torn edge below the card.
    sheet: { alignSelf: 'stretch', marginBottom: 8 },
    body: { gap: 8 },
    paper: {
      ...StyleSheet.absoluteFill,
      // This keeps the background behind text fields in browsers.
      zIndex: -1,
      bottom: tornEdgeSize.height - tornEdgeSize.overhang,
      borderTopLeftRadius: figmaRadii.receipt,
      borderTopRightRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    edge: {
      position: 'absolute',
      left: 0,
      right: 0,
      height: tornEdgeSize.height,
      overflow: 'hidden',
      pointerEvents: 'none',
    },
    bottom: { bottom: -tornEdgeSize.overhang },
    top: { top: -tornEdgeSize.overhang, transform: [{ scaleY: -1 }] },
    divider: { height: 0, alignSelf: 'stretch' },
    // Android can't draw a single dashed line, so this hides the other sides of a dashed box.
    dashes: { position: 'absolute', top: -0.75, left: 0, right: 0, height: 1.5, overflow: 'hidden' },
    dashedBox: {
      height: 6,
      marginHorizontal: -3,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.border,
    },
  });
