import { useState } from 'react';

/**
 * Remembers which data the user has reviewed before closing a month. If the data changes, the user must review it
 * again.
 */
export function useMonthReview<MonthData extends { month: string }>(currentData: MonthData) {
  const [review, setReview] = useState<MonthData | null>(null);
  // Discards the review when another month is shown.
  if (review && review.month !== currentData.month) setReview(null);
  const fieldNames = Object.keys(currentData) as (keyof MonthData)[];
  const isDataUnchanged = review !== null && fieldNames.every((name) => review[name] === currentData[name]);
  return {
    /** The reviewed data, or null if there is no review or it is outdated. */
    review: isDataUnchanged ? review : null,
    isOutdated: review !== null && !isDataUnchanged,
    setReviewed: (reviewed: boolean) => setReview(reviewed ? currentData : null),
  };
}
