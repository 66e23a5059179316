/*
 * Shows a titled panel at the bottom of an overlay, with scrolling content and a backdrop that
 * closes it. The outer component only controls the overlay, while the inner one reads the safe
 * area and the keyboard height and lays out the panel around them. One scroll view ref links the
 * keyboard hook, the scroll view and the fields inside, which can reach it through context.
 * Closing is only reported to the caller, who owns the visible state.
 */
import { type ReactNode, useRef } from 'react';
import { type HostInstance, ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useTranslation } from '@/src/i18n/translator';
import { Overlay } from '@/src/platform/Overlay';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import { IconButton } from './IconButton';
import {
  KeyboardScrollContext,
  keyboardDismissMode,
  useKeyboardAvoidingScroll,
  useKeyboardHeight,
} from './keyboard';
import { memoizeStyle } from './memoizeStyle';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { paperShape } from './tokens';

interface ActionSheetProps {
  title: string;
  visible: boolean;
  /** Called when the user closes the sheet. The caller must then set `visible` to false. */
  onClose: () => void;
  children: ReactNode;
}

/** A form or menu that opens from the bottom of the screen. */
export function ActionSheet({ title, visible, onClose, children }: ActionSheetProps) {
  return (
    <Overlay visible={visible} onRequestClose={onClose} animation="slide">
      <SheetContent title={title} onClose={onClose}>
        {children}
      </SheetContent>
    </Overlay>
  );
}

/**
 * Separate from ActionSheet so that the keyboard and safe area hooks belong to the content inside
 * the overlay.
 */
function SheetContent({ title, onClose, children }: Omit<ActionSheetProps, 'visible'>) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { bottom } = useSafeAreaInsets();
  // Used twice: the screen is padded by this height, which lifts the sheet above the keyboard, and
  // the sheet then drops its safe area padding. With a keyboard of 300 the paddings are 300 and
  // 16. Without one and with a bottom inset of 34 they are 0 and 34.
  const keyboardHeight = useKeyboardHeight();
  const scrollView = useRef<ScrollView & HostInstance>(null);
  // `reveal` runs 250 ms after a touch ends, not at once, so a field that was just tapped has time
  // to get the focus and the keyboard time to start opening.
  const { onScroll, reveal } = useKeyboardAvoidingScroll(scrollView);
  // The backdrop comes after the sheet, so the sheet's content is first in the reading order. It
  // has no tab stop, because the close button in the heading does the same for keyboard users.
  return (
    <View style={[styles.screen, getBottomPaddingStyle(keyboardHeight)]}>
      <View
        aria-modal
        style={[styles.sheet, getBottomPaddingStyle(keyboardHeight ? 16 : Math.max(16, bottom))]}
      >
        <View aria-hidden style={styles.handle} />
        <View style={styles.heading}>
          <TandryText accessibilityRole="header" style={styles.title}>
            {title}
          </TandryText>
          <IconButton icon="close" label={t('Đóng biểu mẫu')} onPress={onClose} />
        </View>
        <ScrollView
          ref={scrollView}
          style={styles.body}
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={keyboardDismissMode}
          scrollEventThrottle={16}
          onScroll={onScroll}
          onTouchEnd={() => setTimeout(reveal, 250)}
        >
          <KeyboardScrollContext value={scrollView}>{children}</KeyboardScrollContext>
        </ScrollView>
      </View>
      <AccessiblePressable
        accessibilityLabel={t('Đóng biểu mẫu')}
        tabIndex={-1}
        onPress={onClose}
        style={styles.backdrop}
      />
    </View>
  );
}

const getBottomPaddingStyle = memoizeStyle((paddingBottom: number) => ({ paddingBottom }));

/**
 * The sheet needs its `zIndex`: the backdrop is rendered later and fills the whole screen, so it
 * would otherwise cover the sheet and take its touches. `flexGrow: 0` keeps a short form as low as
 * its content, and `maxHeight` makes a long one scroll.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, justifyContent: 'flex-end' },
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: colors.overlay },
    sheet: {
      zIndex: 1,
      maxHeight: '90%',
      borderTopLeftRadius: paperShape.sheet,
      borderTopRightRadius: paperShape.sheet,
      backgroundColor: colors.surface,
    },
    handle: {
      alignSelf: 'center',
      width: 40,
      height: 4,
      marginTop: 10,
      borderRadius: 2,
      backgroundColor: colors.controlBorder,
    },
    heading: { flexDirection: 'row', alignItems: 'center', paddingTop: 12, paddingHorizontal: 20 },
    title: { flex: 1, color: colors.text, fontSize: 18, lineHeight: 26, fontWeight: '800' },
    body: { flexGrow: 0 },
    content: { padding: 20, paddingBottom: 24 },
  });
