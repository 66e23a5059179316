import type { EstimateBlock } from './lessonBlocks';

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value));

/** The place on the grid that is nearest to the value; half-way goes up. */
export function snapEstimate(value: number, min: number, max: number, step: number): number {
  return Math.min(max, min + Math.round((clamp(value, min, max) - min) / step) * step);
}

/** What the buttons move by: about a twentieth of the range, in whole steps. */
export function coarseEstimateStep(min: number, max: number, step: number): number {
  return Math.max(step, Math.round((max - min) / 20 / step) * step);
}

/** The middle of the grid, or the lower one of two middles. */
export function initialEstimate({ min, max, step }: EstimateBlock): number {
  return min + Math.floor((max - min) / step / 2) * step;
}

/** Within a tenth of the answer, and never narrower than one step. */
export function estimateIsClose({ answer, step }: EstimateBlock, value: number): boolean {
  return Math.abs(value - answer) <= Math.max(step, answer * 0.1);
}
