import { createContext } from 'react';

export interface RowAction {
  label: string;
  run: () => void;
}

/** Lets screen readers and keyboards use the action of a `SwipeableRow`. */
export const RowActionContext = createContext<RowAction | null>(null);
