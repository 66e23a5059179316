import { useState } from 'react';

/** Remembers the data that the user has checked before closing a month. */
export function useMonthReview<MonthData extends { month: string }>(currentData: MonthData) {
  const [review, setReview] = useState<MonthData | null>(null);
  // Forgets the checked data when the user opens another month.
  if (review && review.month !== currentData.month) setReview(null);
  const fieldNames = Object.keys(currentData) as (keyof MonthData)[];
  const isDataUnchanged = review !== null && fieldNames.every((name) => review[name] === currentData[name]);
  return {
    /** The data that the user has checked, or null if it has changed. */
    review: isDataUnchanged ? review : null,
    isOutdated: review !== null && !isDataUnchanged,
    setReviewed: (reviewed: boolean) => setReview(reviewed ? currentData : null),
  };
}
