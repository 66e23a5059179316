import { createContext } from 'react';

export interface RowActionValue {
  label: string;
  run: () => void;
}

/** What a swipe uncovers, offered to screen readers and keyboards by the pressable inside the row. */
export const RowAction = createContext<RowActionValue | null>(null);
