/** Always 0, because browsers check the size of a reply themselves. */
export const getMinBodyLength = (_headers: Headers): number => 0;
