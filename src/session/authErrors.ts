/** An error of the sign-in service. It has the same format as Supabase's own errors. */
export class BackendAuthError extends Error {
  readonly __isAuthError = true;

  constructor(
    message: string,
    readonly status?: number,
    readonly code?: string,
  ) {
    super(message);
    this.name = 'AuthError';
  }
}

export const isBackendAuthError = (value: unknown): value is BackendAuthError =>
  value instanceof Error && '__isAuthError' in value;

/** Returns true if the sign-in service could not be reached. */
export const isConnectionError = (value: unknown) =>
  isBackendAuthError(value) && value.name === 'AuthRetryableFetchError';

/** A sign-in error with a message that is shown to the user. */
export class AuthCallbackError extends Error {
  override name = 'AuthCallbackError';
}
