/**
 * Always 0, because browsers report a lost connection themselves. Also, the header may give the size of the compressed
 * body.
 */
export const minBodyLength = (_headers: Headers): number => 0;
