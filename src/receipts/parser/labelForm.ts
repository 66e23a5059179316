import { perText } from './perText';

/**
 * The form in which labels are compared: lower case, no accents, single blanks.
 * Thermal printers and recognisers drop accents, so "TỔNG CỘNG" and "Tong cong" must be the same words.
 */
export const normalizeReceiptLabel = perText((text) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/đ/g, 'd')
    .replace(/\s+/g, ' ')
    .trim(),
);
