/** Tells the person what stands in the way of their edit. */
export class EditRejectedError extends Error {}
