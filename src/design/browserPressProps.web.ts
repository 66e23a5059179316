import type { GestureResponderEvent, PressableProps, TextProps } from 'react-native';
import type { PressableInfo } from './browserPressProps';

/** Screen readers get the state as ARIA attributes, and the keyboard reaches what a finger can do. */
export function browserPressProps({ role, state, onPress, rowAction }: PressableInfo): PressableProps {
  const press = state?.disabled ? undefined : () => onPress?.({} as GestureResponderEvent);
  const keys: Record<string, (() => void) | undefined> = {
    // The browser's own press knows only Enter for what can be chosen, and for a link without an address no key at all.
    ' ': choosable.includes(role) || role === 'link' ? press : undefined,
    Enter: role === 'link' ? press : undefined,
    Delete: rowAction?.run,
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const act = keys[event.key];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    // A key that is held down presses once.
    if (!event.repeat) act();
  };
  return {
    ...(role === 'imagebutton' && { role: 'button' }),
    'aria-busy': state?.busy,
    'aria-checked': state?.checked,
    'aria-expanded': state?.expanded,
    // For a button ARIA has another word.
    [role === 'button' ? 'aria-pressed' : 'aria-selected']: state?.selected,
    ...(rowAction && { 'aria-keyshortcuts': 'Delete' }),
    ...((keys[' '] || rowAction) && { onKeyDown }),
  };
}

/** Words within a sentence that lead somewhere: the browser would pass them over. */
export const browserLinkProps = (onPress: TextProps['onPress']) =>
  ({
    tabIndex: 0,
    ...browserPressProps({ role: 'link', state: undefined, onPress, rowAction: null }),
  }) as TextProps;

const choosable = ['radio', 'checkbox', 'switch', 'tab'];
