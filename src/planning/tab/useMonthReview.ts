import { useState } from 'react';

/**
 * Somebody looked through a month before closing it. That holds only for what they saw: when any of it changes, they have
 * to look again.
 */
export function useMonthReview<Seen extends { month: string }>(current: Seen) {
  const [review, setReview] = useState<Seen | null>(null);
  // Another month is another review, also for who comes back.
  if (review && review.month !== current.month) setReview(null);
  const names = Object.keys(current) as (keyof Seen)[];
  const holds = review !== null && names.every((name) => review[name] === current[name]);
  return {
    /** The very review by which the month may be closed. */
    review: holds ? review : null,
    outdated: review !== null && !holds,
    setReviewed: (reviewed: boolean) => setReview(reviewed ? current : null),
  };
}
