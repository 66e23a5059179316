/*
 * Provides the app's text input in three forms: a plain field, a money field that shows dots while
 * the parent keeps the raw amount, and a date field that opens as a button. For money,
 * `useMoneyEditing` supplies props that replace the caller's value and change handlers. Each edit
 * goes from the native event to the raw amount, then to the parent, and returns as a newly
 * formatted value with a forced caret position. Every edit of a controlled value is also
 * remembered so that it can be undone while the field has focus.
 */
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
import { areAppFontsLoaded } from './fonts';
import { useTrackFocusedScrollView } from './keyboard';
import {
  editNativeMoneyInput,
  formatMoneyInput,
  isSameSelection,
  shouldReleaseMoneySelection,
  type TextSelection,
} from './moneyInput';
import { onUndo } from './onUndo';
import type { MobileColors } from './palettes';
import { paperTextStyle } from './paperTextStyle';
import { figmaType, paperControl } from './tokens';

export interface TandryTextInputProps extends TextInputProps {
  /** Whether the input is for an amount of money. */
  money?: boolean;
  /** Whether the input is for a date. The user selects it in a calendar. */
  date?: boolean;
  /** Never shows a border. */
  borderless?: boolean;
  ref?: Ref<TextInput>;
}

/**
 * The default is false, so inputs outside a `FlatField` keep their border unless their font is
 * large.
 */
const FlatFieldContext = createContext(false);

/** Text inputs inside this element have an underline instead of a border. */
export const FlatField = ({ children }: { children: ReactNode }) => (
  <FlatFieldContext value={true}>{children}</FlatFieldContext>
);

/** Use this for all text inputs. */
export function TandryTextInput({ date, ...props }: TandryTextInputProps) {
  // The hooks of the text field live in `TextField`, so this early return can't change the order
  // of hooks. A date input passes on only its label, value, style, change handler and disabled
  // state.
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
  const trackFocus = useTrackFocusedScrollView();
  // The hook runs for all fields because hooks can't be conditional. Its result is used only for
  // money.
  const moneyProps = useMoneyEditing(props, money && focused);
  // Large inputs are underlined too: a font size of 24 or more in the caller's style is enough,
  // even outside a `FlatField`.
  const isUnderlined = use(FlatFieldContext) || (StyleSheet.flatten(style)?.fontSize ?? 0) >= 24;
  // The order of the props matters. The caller can override the colors above the spread, the money
  // props then replace the caller's value and change handlers, and the focus handlers come last so
  // that they can update the state here and still call the caller's handlers.
  return (
    <TextInput
      placeholderTextColor={colors.muted}
      cursorColor={colors.primary}
      selectionHandleColor={colors.primary}
      selectionColor={`${colors.primary}40`}
      keyboardAppearance={theme}
      underlineColorAndroid={borderless || isUnderlined ? 'transparent' : undefined}
      {...props}
      {...(money && moneyProps)}
      onFocus={(event) => {
        setFocused(true);
        trackFocus();
        props.onFocus?.(event);
      }}
      onBlur={(event) => {
        setFocused(false);
        props.onBlur?.(event);
      }}
      style={[
        styles.input,
        areAppFontsLoaded() && styles.font,
        style,
        isUnderlined && styles.flat,
        isUnderlined && focused && styles.flatFocused,
        focused && !isUnderlined && !borderless && styles.focused,
        borderless && styles.borderless,
        props.editable === false && styles.disabled,
      ]}
    />
  );
}

/** Adds dots to an amount while the user types. */
function useMoneyEditing(
  { value, onChange, onChangeText, onSelectionChange, selection }: TextInputProps,
  isActive: boolean,
) {
  // The caret position that the app imposes after an edit or undo. Null leaves the caret to the
  // platform.
  const [forcedSelection, setForcedSelection] = useState<TextSelection | null>(null);
  // The caret position that came with the last edit. The phone can report it again after the dots
  // are added, and that report must not count as a movement by the user.
  const selectionReportedWithEdit = useRef<TextSelection | null>(null);
  // An undefined value stays undefined, so that the input remains uncontrolled.
  const displayedValue = value === undefined ? undefined : formatMoneyInput(value);

  // `lengthAfterCaret` is counted from the end of the formatted text, because an edit leaves the
  // text after the caret alone while dots can appear before it.
  const undoableEdits = useRef<{ valueBefore: string; valueAfter: string; lengthAfterCaret: number }[]>([]);
  // An effect event sees the latest `value` and `onChangeText`, although the undo listener is
  // registered only when `canUndo` changes.
  const undoLastEdit = useEffectEvent(() => {
    // After an undo, `value` is the `valueBefore` of this edit, which is the `valueAfter` of the
    // edit before it. This lets the user undo several edits in a row.
    const lastEdit = undoableEdits.current.pop();
    // Edits can't be undone after other code has changed the value.
    if (!lastEdit || lastEdit.valueAfter !== value) {
      undoableEdits.current = [];
      return;
    }
    // Calculates where the caret was before the edit.
    const caretPosition = Math.max(
      0,
      formatMoneyInput(lastEdit.valueBefore).length - lastEdit.lengthAfterCaret,
    );
    // Example: typing 5 after the 1 in "1.234" gives "15.234" with the caret at 2, so 6 - 2 = 4
    // characters follow it. Undoing returns to "1.234" and puts the caret at 5 - 4 = 1.
    setForcedSelection({ start: caretPosition, end: caretPosition });
    onChangeText?.(lastEdit.valueBefore);
  });
  const canUndo = isActive && displayedValue !== undefined;
  // The return value of `onUndo` is the cleanup of the effect, which runs when the field loses
  // focus or unmounts.
  useEffect(() => (canUndo ? onUndo(() => undoLastEdit()) : undefined), [canUndo]);

  return {
    value: displayedValue,
    selection: selection ?? forcedSelection ?? undefined,
    onChange(event: TextInputChangeEvent) {
      const reportedSelection = getReportedSelection(event);
      const edit = editNativeMoneyInput(displayedValue ?? '', event.nativeEvent.text, reportedSelection);
      selectionReportedWithEdit.current = reportedSelection;
      // Without a controlled value no dots are added, so the caret needs no correction.
      setForcedSelection(displayedValue === undefined ? null : edit.selection);
      if (value !== undefined) {
        const lengthAfterCaret = formatMoneyInput(edit.raw).length - edit.selection.start;
        undoableEdits.current.push({ valueBefore: value, valueAfter: edit.raw, lengthAfterCaret });
      }
      // `onChange` gets the unchanged native event, while `onChangeText` gets the raw amount, for
      // example "1234" for "1.234".
      onChange?.(event);
      onChangeText?.(edit.raw);
    },
    // `onChange` already calls `onChangeText`.
    onChangeText: undefined,
    onSelectionChange(event: TextInputSelectionChangeEvent) {
      const reportedSelection = event.nativeEvent.selection;
      // Example: typing a digit to get "1.234" forces the caret to 5, while the phone first
      // reports 4. That report is ignored. Once 5 has been reported, the stored position is
      // cleared, so a second 4 is a movement by the user and releases the caret.
      if (shouldReleaseMoneySelection(reportedSelection, forcedSelection, selectionReportedWithEdit.current))
        setForcedSelection(null);
      // This caret position was set by the app, not by the user.
      if (forcedSelection && isSameSelection(reportedSelection, forcedSelection))
        selectionReportedWithEdit.current = null;
      onSelectionChange?.(event);
    },
  };
}

/** Returns the caret position or selection after an edit. */
function getReportedSelection({ nativeEvent, target }: TextInputChangeEvent): TextSelection | null {
  const { selection } = nativeEvent as { selection?: TextSelection };
  if (selection) return selection;
  // In a browser the target is the input element, which has the selection itself. The loose
  // comparison with null also covers targets without these properties.
  const { selectionStart, selectionEnd } = target as unknown as Partial<HTMLInputElement>;
  return selectionStart == null || selectionEnd == null ? null : { start: selectionStart, end: selectionEnd };
}

/**
 * `TextField` applies these in a fixed order. `flat` comes after the caller's style and overrides
 * its padding and border, `borderless` removes the border even from an underlined input with
 * focus, and `disabled` comes last so that its background wins.
 */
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
      // Both properties are needed to remove the browser's focus outline.
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    font: paperTextStyle(figmaType.bodyStrong, true),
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
