/*
 * Lets a row slide left to uncover an action button behind it. `useSwipe` owns the animated
 * offset, the open state and the touch handlers, and `EnabledSwipeableRow` connects them to the
 * button and the moving content. The action is also passed down through `RowActionContext`, so
 * that descendants can offer it without a swipe. The rows share `closeLastSwipedRow`, which closes
 * the previous row when another one is swiped.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { Animated, PanResponder, Platform, StyleSheet, View, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { ignoreClickAfterDrag } from './ignoreClickAfterDrag';
import type { MobileColors } from './palettes';
import { RowActionContext } from './rowActionContext';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

/**
 * The resting position of an open row. It matches the width of `actionSlot`, so the two must
 * change together.
 */
const offsetWhenOpen = -76;
/**
 * A drag can go 24 beyond the open position, and the row springs back on release.
 */
const maxSwipeOffset = -100;

interface SwipeableRowProps {
  children: ReactNode;
  actionLabel?: string;
  onAction: () => void;
  /** If true, the row can't be swiped. */
  disabled?: boolean;
  tone?: 'danger' | 'primary';
}

/** A list row that the user can swipe to the left to show a button. */
export function SwipeableRow({ disabled = false, children, ...props }: SwipeableRowProps) {
  // Changing `disabled` swaps the element tree, so React mounts the children again and their local
  // state is lost. A disabled row also provides no `RowActionContext`.
  return disabled ? children : <EnabledSwipeableRow {...props}>{children}</EnabledSwipeableRow>;
}

/** Closes the open row when the user swipes another one. */
let closeLastSwipedRow: (() => void) | null = null;

function EnabledSwipeableRow({
  children,
  actionLabel = 'Xoá',
  onAction,
  tone = 'danger',
}: SwipeableRowProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { offset, open, close, panHandlers } = useSwipe();
  // Keeps the context value the same between renders, so its consumers update only when the label
  // or `onAction` changes.
  const rowAction = useMemo(() => ({ label: actionLabel, run: onAction }), [actionLabel, onAction]);
  return (
    <View style={styles.row}>
      <View aria-hidden={!open} style={[styles.actionSlot, !open && styles.ignoresTouches]}>
        <AccessiblePressable
          onPress={() => {
            // The row closes first, so it slides back even if `onAction` throws.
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
        <RowActionContext value={rowAction}>{children}</RowActionContext>
        {open ? (
          <AccessiblePressable
            accessibilityLabel="Đóng"
            hitSlop={0}
            onPress={close}
            style={styles.closeOverlay}
          />
        ) : null}
      </Animated.View>
    </View>
  );
}

function useSwipe() {
  const [offset] = useState(() => new Animated.Value(0));
  const [open, setOpen] = useState(false);
  // The resting offset that the next drag starts from. It is a ref because the touch handlers are
  // created once and would otherwise see an old value.
  const offsetBeforeSwipe = useRef(0);

  const { close, panHandlers } = useMemo(() => {
    const slideTo = (targetOffset: number) => {
      offsetBeforeSwipe.current = targetOffset;
      setOpen(targetOffset !== 0);
      Animated.spring(offset, {
        toValue: targetOffset,
        bounciness: 0,
        speed: 20,
        useNativeDriver: Platform.OS !== 'web',
      }).start();
    };
    // The identity of this function marks the row in `closeLastSwipedRow`, so it must stay the
    // same between renders.
    const closeRow = () => slideTo(0);
    const panResponder = PanResponder.create({
      // Claims only clearly horizontal moves, so vertical scrolling still works. With `dx` 20, a
      // `dy` of 8 starts a swipe, but a `dy` of 10 doesn't.
      onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
        Math.abs(dx) > 12 && Math.abs(dx) > 2 * Math.abs(dy),
      onPanResponderGrant: () => {
        // The row must not close itself here. That would reset `offsetBeforeSwipe` to 0, and an
        // open row would jump when dragged.
        if (closeLastSwipedRow !== closeRow) closeLastSwipedRow?.();
        closeLastSwipedRow = closeRow;
      },
      // Keeps the offset between -100 and 0. An open row dragged by -40 would reach -116, so it
      // stops at -100.
      onPanResponderMove: (_event, { dx }) =>
        offset.setValue(Math.min(0, Math.max(maxSwipeOffset, offsetBeforeSwipe.current + dx))),
      onPanResponderRelease: (_event, { dx, vx }) => {
        ignoreClickAfterDrag();
        // The row opens past half the button width or after a fast flick to the left. From closed,
        // a slow drag of -40 opens it and -30 doesn't. From open, a drag of 40 ends at -36, which
        // closes it.
        slideTo(offsetBeforeSwipe.current + dx < offsetWhenOpen / 2 || vx < -0.6 ? offsetWhenOpen : 0);
      },
      onPanResponderTerminationRequest: () => false,
      // If the system takes over the touch, the row returns to where it was before the drag.
      onPanResponderTerminate: () => slideTo(offsetBeforeSwipe.current),
    });
    return { close: closeRow, panHandlers: panResponder.panHandlers };
  }, [offset]);

  useEffect(
    () => () => {
      // Clears the reference only if it is still this row's own, because another row may have been
      // swiped since.
      if (closeLastSwipedRow === close) closeLastSwipedRow = null;
    },
    [close],
  );
  return { offset, open, close, panHandlers };
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { alignSelf: 'stretch', overflow: 'hidden', borderRadius: 14 },
    actionSlot: { position: 'absolute', top: 2, bottom: 2, right: 0, width: 76, alignItems: 'flex-end' },
    ignoresTouches: { pointerEvents: 'none' },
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
    // The browser handles only vertical scrolling. The row handles horizontal swipes.
    content: { backgroundColor: colors.paper, userSelect: 'none', touchAction: 'pan-y' } as ViewStyle,
    closeOverlay: StyleSheet.absoluteFill,
  });
