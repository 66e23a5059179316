/** Thrown if an edit is not allowed. The user sees the message. */
export class EditRejectedError extends Error {}
