import { type Context, useContext } from 'react';

/** What the container with this name holds. */
export function useContainer<Value>(context: Context<Value | null>, name: string): Value {
  const value = useContext(context);
  if (!value) throw new Error(`use${name} must be used inside ${name}Provider.`);
  return value;
}
