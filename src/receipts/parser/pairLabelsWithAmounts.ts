import { hasLetter } from './letters';
import type { ReceiptOcrLine } from './receiptTypes';
import {
  adjacentTotalCandidate,
  findRowAmounts,
  looksLikeAmount,
  nearbyPayableTotalCandidates,
  spatialTotalCandidates,
} from './totalAmountCandidates';
import { cleanTotalLabel, isAmountDueLabel, totalLabelRole } from './totalLabels';

export interface LabelAmounts {
  /** For each line with a label, the line with its amount. */
  amountByLabel: Map<ReceiptOcrLine, ReceiptOcrLine>;
  /** Amounts near the label of a total that probably don't belong to it. */
  unmatchedAmounts: Set<ReceiptOcrLine>;
}

const endsInAmount = /\d{3}\s*(?:vnd|đ|d|₫)?$/i;

/** Finds the amount of each label, so that both can be written on one line. */
export function pairLabelsWithAmounts(lines: ReceiptOcrLine[]): LabelAmounts {
  const amountByLabel = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  const unmatchedAmounts = new Set<ReceiptOcrLine>();
  for (const [index, label] of lines.entries()) {
    if (totalLabelRole(label.text) === 0 || /\b\d/.test(cleanTotalLabel(label.text))) continue;
    const sameRowAmounts = spatialTotalCandidates(label, lines);
    const nearbyAmounts =
      sameRowAmounts.length > 0 ? sameRowAmounts : nearbyPayableTotalCandidates(label, lines);
    if (nearbyAmounts[0]) {
      if (nearbyAmounts.length === 1) amountByLabel.set(label, nearbyAmounts[0]);
      continue;
    }
    const isAmountFirst = isAmountDueLabel(label.text);
    const neighborLine = lines[isAmountFirst ? index - 1 : index + 1];
    const adjacentAmount = adjacentTotalCandidate(label, neighborLine, isAmountFirst);
    if (adjacentAmount) amountByLabel.set(label, adjacentAmount);
    else if (neighborLine && looksLikeAmount(neighborLine.text)) unmatchedAmounts.add(neighborLine);
  }
  // Totals get their amounts first. Labels of discounts and fees get the remaining amounts.
  const usedAmounts = new Set([...amountByLabel.values(), ...unmatchedAmounts]);
  for (const label of lines) {
    if (amountByLabel.has(label) || !hasLetter(label.text) || endsInAmount.test(label.text)) continue;
    const [amount, ...others] = findRowAmounts(label, lines);
    if (!amount || others.length > 0 || usedAmounts.has(amount)) continue;
    amountByLabel.set(label, amount);
    usedAmounts.add(amount);
  }
  return { amountByLabel, unmatchedAmounts };
}
