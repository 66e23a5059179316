import type { GestureResponderEvent, PressableProps, TextProps } from 'react-native';
import type { PressableInfo } from './browserPressProps';

/** Returns props that make pressable elements usable with screen readers and the keyboard. */
export function getBrowserPressProps({ role, state, onPress, rowAction }: PressableInfo): PressableProps {
  const handlePress = state?.disabled ? undefined : () => onPress?.({} as GestureResponderEvent);
  const actionByKey: Record<string, (() => void) | undefined> = {
    // React Native Web doesn't handle the space key for checkboxes and links.
    ' ': selectableRoles.includes(role) || role === 'link' ? handlePress : undefined,
    Enter: role === 'link' ? handlePress : undefined,
    Delete: rowAction?.run,
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const action = actionByKey[event.key];
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    // Ignores the repeated events that the browser sends while a key is held down.
    if (!event.repeat) action();
  };
  return {
    ...(role === 'imagebutton' && { role: 'button' }),
    'aria-busy': state?.busy,
    'aria-checked': state?.checked,
    'aria-expanded': state?.expanded,
    // Buttons need the attribute "aria-pressed" instead of "aria-selected".
    [role === 'button' ? 'aria-pressed' : 'aria-selected']: state?.selected,
    ...(rowAction && { 'aria-keyshortcuts': 'Delete' }),
    ...((actionByKey[' '] || rowAction) && { onKeyDown }),
  };
}

/** Returns props that make links inside a text usable with the keyboard. */
export const getBrowserLinkProps = (onPress: TextProps['onPress']) =>
  ({
    tabIndex: 0,
    ...getBrowserPressProps({ role: 'link', state: undefined, onPress, rowAction: null }),
  }) as TextProps;

const selectableRoles = ['radio', 'checkbox', 'switch', 'tab'];
