import type { GestureResponderEvent, PressableProps } from 'react-native';
import type { Pressed } from './inBrowser';

/** Screen readers get the state as ARIA attributes, and the keyboard reaches what a finger can do. */
export function inBrowser({ role, state, onPress, rowAction }: Pressed): PressableProps {
  const keys: Record<string, (() => void) | undefined> = {
    // The browser's own press knows only Enter for these.
    ' ':
      choosable.includes(role) && !state?.disabled ? () => onPress?.({} as GestureResponderEvent) : undefined,
    Delete: rowAction?.run,
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const press = keys[event.key];
    if (!press) return;
    event.preventDefault();
    event.stopPropagation();
    press();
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

const choosable = ['radio', 'checkbox', 'switch', 'tab'];
