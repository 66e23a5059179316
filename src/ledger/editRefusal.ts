/** Tells the person what stands in the way of their edit. */
export class EditRefusal extends Error {}

/** The sentence for a change that failed; a refusal has a better one of its own. */
export const whyFailed = (error: unknown, otherwise: string): string =>
  error instanceof EditRefusal ? error.message : otherwise;
