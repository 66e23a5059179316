import { hasLetter } from './letters';
import type { ReceiptOcrLine } from './receiptTypes';
import {
  adjacentTotalCandidate,
  isAmountLike,
  nearbyPayableTotalCandidates,
  rowAmounts,
  spatialTotalCandidates,
} from './totalAmountCandidates';
import { isDueOnly, plainTotalLabel, totalLabelRole } from './totalLabels';

export interface LabelPairs {
  /** From the line of a total, discount, fee or anything else to the one line that holds its amount. */
  amounts: Map<ReceiptOcrLine, ReceiptOcrLine>;
  /** Amounts next to a total that turned out not to be its own. */
  unattached: Set<ReceiptOcrLine>;
}

const endsInAmount = /\d{3}\s*(?:vnd|đ|d|₫)?$/i;

/** Ties amounts to their labels, so that the receipt can be written down line by line. */
export function pairLabels(lines: ReceiptOcrLine[]): LabelPairs {
  const amounts = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  const unattached = new Set<ReceiptOcrLine>();
  for (const [index, label] of lines.entries()) {
    if (totalLabelRole(label.text) === 0 || /\b\d/.test(plainTotalLabel(label.text))) continue;
    const sameRow = spatialTotalCandidates(label, lines);
    const near = sameRow.length > 0 ? sameRow : nearbyPayableTotalCandidates(label, lines);
    if (near[0]) {
      if (near.length === 1) amounts.set(label, near[0]);
      continue;
    }
    const above = isDueOnly(label.text);
    const neighbour = lines[above ? index - 1 : index + 1];
    const adjacent = adjacentTotalCandidate(label, neighbour, above);
    if (adjacent) amounts.set(label, adjacent);
    else if (neighbour && isAmountLike(neighbour.text)) unattached.add(neighbour);
  }
  // Discounts, fees and whatever else the sums are made of.
  const taken = new Set([...amounts.values(), ...unattached]);
  for (const label of lines) {
    if (amounts.has(label) || !hasLetter(label.text) || endsInAmount.test(label.text)) continue;
    const [amount, ...others] = rowAmounts(label, lines);
    if (!amount || others.length > 0 || taken.has(amount)) continue;
    amounts.set(label, amount);
    taken.add(amount);
  }
  return { amounts, unattached };
}
