import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { Animated, PanResponder, Platform, StyleSheet, View, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { ignoreClickAfterDrag } from './ignoreClickAfterDrag';
import type { MobileColors } from './palettes';
import { RowAction } from './rowActionContext';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

const openOffset = -76;
const furthestOffset = -100;

interface SwipeableRowProps {
  children: ReactNode;
  actionLabel?: string;
  onAction: () => void;
  /** Leaves the content alone: no swipe, no action. */
  disabled?: boolean;
  tone?: 'danger' | 'primary';
}

/** A list row that slides to the left and uncovers one action. */
export function SwipeableRow({ disabled = false, children, ...props }: SwipeableRowProps) {
  return disabled ? children : <Row {...props}>{children}</Row>;
}

/** Closes the row that was grabbed last: at most one row of the app is left open. */
let closeLastGrabbed: (() => void) | null = null;

function Row({ children, actionLabel = 'Xoá', onAction, tone = 'danger' }: SwipeableRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { offset, open, close, panHandlers } = useSwipe();
  const action = useMemo(() => ({ label: actionLabel, run: onAction }), [actionLabel, onAction]);
  return (
    <View style={styles.row}>
      <View aria-hidden={!open} style={[styles.slot, !open && styles.untouchable]}>
        <AccessiblePressable
          onPress={() => {
            close();
            onAction();
          }}
          tabIndex={open ? 0 : -1}
          style={[styles.action, styles[tone]]}
        >
          <TandryText style={[styles.actionLabel, styles[`${tone}Label`]]}>{actionLabel}</TandryText>
        </AccessiblePressable>
      </View>
      <Animated.View {...panHandlers} style={[styles.content, { transform: [{ translateX: offset }] }]}>
        <RowAction value={action}>{children}</RowAction>
        {open ? (
          <AccessiblePressable accessibilityLabel="Đóng" hitSlop={0} onPress={close} style={styles.cover} />
        ) : null}
      </Animated.View>
    </View>
  );
}

function useSwipe() {
  const [offset] = useState(() => new Animated.Value(0));
  const [open, setOpen] = useState(false);
  const settled = useRef(0);

  const { close, panHandlers } = useMemo(() => {
    const settleAt = (place: number) => {
      settled.current = place;
      setOpen(place !== 0);
      Animated.spring(offset, {
        toValue: place,
        bounciness: 0,
        speed: 20,
        useNativeDriver: Platform.OS !== 'web',
      }).start();
    };
    const closeRow = () => settleAt(0);
    const responder = PanResponder.create({
      onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
        Math.abs(dx) > 12 && Math.abs(dx) > 2 * Math.abs(dy),
      onPanResponderGrant: () => {
        if (closeLastGrabbed !== closeRow) closeLastGrabbed?.();
        closeLastGrabbed = closeRow;
      },
      onPanResponderMove: (_event, { dx }) =>
        offset.setValue(Math.min(0, Math.max(furthestOffset, settled.current + dx))),
      onPanResponderRelease: (_event, { dx, vx }) => {
        ignoreClickAfterDrag();
        settleAt(settled.current + dx < openOffset / 2 || vx < -0.6 ? openOffset : 0);
      },
      onPanResponderTerminationRequest: () => false,
      onPanResponderTerminate: () => settleAt(settled.current),
    });
    return { close: closeRow, panHandlers: responder.panHandlers };
  }, [offset]);

  useEffect(
    () => () => {
      if (closeLastGrabbed === close) closeLastGrabbed = null;
    },
    [close],
  );
  return { offset, open, close, panHandlers };
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { alignSelf: 'stretch', overflow: 'hidden', borderRadius: 14 },
    slot: { position: 'absolute', top: 2, bottom: 2, right: 0, width: 76, alignItems: 'flex-end' },
    untouchable: { pointerEvents: 'none' },
    action: {
      flex: 1,
      width: 72,
      minHeight: 40,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 14,
    },
    danger: { backgroundColor: colors.expense },
    primary: { backgroundColor: colors.primary },
    actionLabel: { ...figmaType.button, textAlign: 'center' },
    dangerLabel: { color: colors.surface },
    primaryLabel: { color: colors.onPrimary },
    // In a browser, only moves up and down are the page's own.
    content: { backgroundColor: colors.paper, userSelect: 'none', touchAction: 'pan-y' } as ViewStyle,
    cover: StyleSheet.absoluteFill,
  });
