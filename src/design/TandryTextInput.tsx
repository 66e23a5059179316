import {
  createContext,
  type ReactNode,
  type Ref,
  use,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import {
  StyleSheet,
  TextInput,
  type TextInputChangeEvent,
  type TextInputProps,
  type TextInputSelectionChangeEvent,
  type ViewStyle,
} from 'react-native';
import { useMobileStyles } from './appearance';
import { DateField } from './DateField';
import { appFontsLoaded } from './fonts';
import { useFocusPlace } from './keyboard';
import {
  editNativeMoneyInput,
  formatMoneyInput,
  isSame,
  type Selection,
  shouldReleaseMoneySelection,
} from './moneyInput';
import { onUndo } from './onUndo';
import type { MobileColors } from './palettes';
import { paperTextStyle } from './paperTextStyle';
import { figmaType, paperControl } from './tokens';

export interface TandryTextInputProps extends TextInputProps {
  /** `value` and `onChangeText` carry bare digits; the field shows them with dots. */
  money?: boolean;
  /** `value` and `onChangeText` carry a day "YYYY-MM-DD", chosen in a calendar. */
  date?: boolean;
  /** Without a frame in every state. */
  borderless?: boolean;
  ref?: Ref<TextInput>;
}

const InFlatField = createContext(false);

/** Draws every input inside it with a rule below in place of a frame. */
export const FlatField = ({ children }: { children: ReactNode }) => (
  <InFlatField value={true}>{children}</InFlatField>
);

/** The text input of all screens. */
export function TandryTextInput({ date, ...props }: TandryTextInputProps) {
  if (!date) return <TextField {...props} />;
  return (
    <DateField
      label={props.accessibilityLabel ?? 'Ngày'}
      value={props.value ?? ''}
      onChange={(day) => props.onChangeText?.(day)}
      style={props.style as ViewStyle}
      disabled={props.editable === false}
    />
  );
}

function TextField({ money = false, borderless = false, style, ...props }: TandryTextInputProps) {
  const { colors, styles, theme } = useMobileStyles(makeStyles);
  const [focused, setFocused] = useState(false);
  const tellPlace = useFocusPlace();
  const moneyProps = useMoneyEditing(props, money && focused);
  const flat = use(InFlatField) || (StyleSheet.flatten(style)?.fontSize ?? 0) >= 24;
  return (
    <TextInput
      placeholderTextColor={colors.muted}
      cursorColor={colors.primary}
      selectionHandleColor={colors.primary}
      selectionColor={`${colors.primary}40`}
      keyboardAppearance={theme}
      underlineColorAndroid={borderless || flat ? 'transparent' : undefined}
      {...props}
      {...(money && moneyProps)}
      onFocus={(event) => {
        setFocused(true);
        tellPlace();
        props.onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        props.onBlur?.(event);
      }}
      style={[
        styles.input,
        appFontsLoaded() && styles.face,
        style,
        flat && styles.flat,
        flat && focused && styles.flatFocused,
        focused && !flat && !borderless && styles.focused,
        borderless && styles.borderless,
        props.editable === false && styles.disabled,
      ]}
    />
  );
}

/**
 * Dots come and go while someone types, so the field places the caret itself after every edit, and lets go of
 * it as soon as the hand moves it. For the same reason it takes back edits itself.
 */
function useMoneyEditing(
  { value, onChange, onChangeText, onSelectionChange, selection }: TextInputProps,
  active: boolean,
) {
  const [held, setHeld] = useState<Selection | null>(null);
  const reportedWithEdit = useRef<Selection | null>(null);
  const shown = value === undefined ? undefined : formatMoneyInput(value);

  const edits = useRef<{ before: string; after: string; afterCaret: number }[]>([]);
  const undo = useEffectEvent(() => {
    const last = edits.current.pop();
    // Somebody else has changed the amount since: what was typed before is history.
    if (!last || last.after !== value) {
      edits.current = [];
      return;
    }
    // What stands after the caret is the same before and after an edit, dots included.
    const place = Math.max(0, formatMoneyInput(last.before).length - last.afterCaret);
    setHeld({ start: place, end: place });
    onChangeText?.(last.before);
  });
  const undoable = active && shown !== undefined;
  useEffect(() => (undoable ? onUndo(() => undo()) : undefined), [undoable]);

  return {
    value: shown,
    selection: selection ?? held ?? undefined,
    onChange(event: TextInputChangeEvent) {
      const reported = selectionAfter(event);
      const edit = editNativeMoneyInput(shown ?? '', event.nativeEvent.text, reported);
      reportedWithEdit.current = reported;
      setHeld(shown === undefined ? null : edit.selection);
      if (value !== undefined) {
        const afterCaret = formatMoneyInput(edit.raw).length - edit.selection.start;
        edits.current.push({ before: value, after: edit.raw, afterCaret });
      }
      onChange?.(event);
      onChangeText?.(edit.raw);
    },
    // Every edit arrives as a change event; with this one too it would count twice.
    onChangeText: undefined,
    onSelectionChange(event: TextInputSelectionChangeEvent) {
      const reported = event.nativeEvent.selection;
      if (shouldReleaseMoneySelection(reported, held, reportedWithEdit.current)) setHeld(null);
      // Once the caret has arrived, whatever comes next is the hand's.
      if (held && isSame(reported, held)) reportedWithEdit.current = null;
      onSelectionChange?.(event);
    },
  };
}

/** The phone sends the selection with the change; in a browser the field itself knows it. */
function selectionAfter({ nativeEvent, target }: TextInputChangeEvent): Selection | null {
  const { selection } = nativeEvent as { selection?: Selection };
  if (selection) return selection;
  const { selectionStart, selectionEnd } = target as unknown as Partial<HTMLInputElement>;
  return selectionStart == null || selectionEnd == null ? null : { start: selectionStart, end: selectionEnd };
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    input: {
      ...figmaType.bodyStrong,
      minHeight: paperControl.height,
      paddingVertical: 10,
      paddingHorizontal: 16,
      borderWidth: 1,
      borderRadius: 16,
      borderColor: colors.border,
      backgroundColor: colors.paper,
      color: colors.text,
      // The frame or the rule shows the focus. A browser's own kind of outline has no width to take away.
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    face: paperTextStyle(figmaType.bodyStrong, true),
    flat: {
      height: undefined,
      minHeight: 24,
      paddingVertical: 0,
      paddingHorizontal: 0,
      borderWidth: 0,
      borderBottomWidth: 1,
      borderRadius: 0,
      borderColor: colors.border,
      backgroundColor: 'transparent',
    },
    flatFocused: { borderBottomWidth: 1.5, borderColor: colors.primary },
    focused: { borderWidth: 1.5, borderColor: colors.primary, backgroundColor: colors.paper },
    borderless: {
      borderWidth: 0,
      borderBottomWidth: 0,
      borderColor: 'transparent',
      backgroundColor: 'transparent',
    },
    disabled: { backgroundColor: colors.elevated, color: colors.muted },
  });
