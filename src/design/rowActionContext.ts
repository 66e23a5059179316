import { createContext } from 'react';

export interface RowAction {
  label: string;
  run: () => void;
}

/** The action of a `SwipeableRow`, so that screen readers and keyboards can use it without swiping. */
export const RowActionContext = createContext<RowAction | null>(null);
