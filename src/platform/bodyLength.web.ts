/** A browser tells by itself that a connection broke off, and the length that it names may be that of a packed body. */
export const minBodyLength = (_headers: Headers): number => 0;
