/** Always 0, because browsers report incomplete replies themselves. */
export const getMinBodyLength = (_headers: Headers): number => 0;
