import type { EstimateBlock } from './lessonBlocks';

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** Rounds the value to the nearest step between min and max. A value halfway between two steps is rounded up. */
export function snapEstimate(value: number, min: number, max: number, step: number): number {
  return Math.min(max, min + Math.round((clamp(value, min, max) - min) / step) * step);
}

/** How much a tap on a button changes the value: about a twentieth of the range, in whole steps. */
export function coarseEstimateStep(min: number, max: number, step: number): number {
  return Math.max(step, Math.round((max - min) / 20 / step) * step);
}

/** The step in the middle of the range, or the lower one if there are two. */
export function initialEstimate({ min, max, step }: EstimateBlock): number {
  return min + Math.floor((max - min) / step / 2) * step;
}

/** True if the guess is within 10% of the answer, or within one step if that is more. */
export function estimateIsClose({ answer, step }: EstimateBlock, value: number): boolean {
  return Math.abs(value - answer) <= Math.max(step, answer * 0.1);
}
