import { hasLetter } from './letters';
import type { ReceiptOcrLine } from './receiptTypes';
import {
  adjacentTotalCandidate,
  findRowAmounts,
  looksLikeAmount,
  nearbyPayableTotalCandidates,
  spatialTotalCandidates,
} from './totalAmountCandidates';
import { cleanTotalLabel, getTotalLabelRole, isAmountDueLabel } from './totalLabels';

export interface LabelAmounts {
  /** Maps each line with a label to the line with its amount. */
  amountByLabel: Map<ReceiptOcrLine, ReceiptOcrLine>;
  /** Amounts that are near the label of a total, but probably don't belong to this label. */
  unmatchedAmounts: Set<ReceiptOcrLine>;
}

const endsInAmount = /\d{3}\s*(?:vnd|đ|d|₫)?$/i;

/** Finds the amount of each label, so that both can be written on one line. */
export function pairLabelsWithAmounts(lines: ReceiptOcrLine[]): LabelAmounts {
  const amountByLabel = new Map<ReceiptOcrLine, ReceiptOcrLine>();
  const unmatchedAmounts = new Set<ReceiptOcrLine>();
  for (const [index, label] of lines.entries()) {
    if (getTotalLabelRole(label.text) === 0 || /\b\d/.test(cleanTotalLabel(label.text))) continue;
    const sameRowAmounts = spatialTotalCandidates(label, lines);
    const nearbyAmounts =
      sameRowAmounts.length > 0 ? sameRowAmounts : nearbyPayableTotalCandidates(label, lines);
    if (nearbyAmounts[0]) {
      if (nearbyAmounts.length === 1) amountByLabel.set(label, nearbyAmounts[0]);
      continue;
    }
    const isAmountAboveLabel = isAmountDueLabel(label.text);
    const lineAboveOrBelow = lines[isAmountAboveLabel ? index - 1 : index + 1];
    const adjacentAmount = adjacentTotalCandidate(label, lineAboveOrBelow, isAmountAboveLabel);
    if (adjacentAmount) amountByLabel.set(label, adjacentAmount);
    else if (lineAboveOrBelow && looksLikeAmount(lineAboveOrBelow.text))
      unmatchedAmounts.add(lineAboveOrBelow);
  }
  // These amounts can't belong to a discount or a fee.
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
