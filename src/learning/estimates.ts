import type { EstimateBlock } from './lessonBlocks';

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** Rounds the value to the nearest step between min and max. */
export function snapEstimate(value: number, min: number, max: number, step: number): number {
  return Math.min(max, min + Math.round((clamp(value, min, max) - min) / step) * step);
}

/** Returns how much the plus and minus buttons change the value: about 5% of the range. */
export function coarseEstimateStep(min: number, max: number, step: number): number {
  return Math.max(step, Math.round((max - min) / 20 / step) * step);
}

/** Returns the value at which the slider starts: the middle of its range. */
export function initialEstimate({ min, max, step }: EstimateBlock): number {
  return min + Math.floor((max - min) / step / 2) * step;
}

/** Whether the user's guess is close to the correct answer. */
export function estimateIsClose({ answer, step }: EstimateBlock, value: number): boolean {
  return Math.abs(value - answer) <= Math.max(step, answer * 0.1);
}
