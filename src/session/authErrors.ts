/**
 * An error with the format of a Supabase error. Importing Supabase's own class would slow down the start of the app.
 */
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

/** Returns true if the sign-in service could not be reached. The session may still be valid. */
export const isConnectionError = (value: unknown) =>
  isBackendAuthError(value) && value.name === 'AuthRetryableFetchError';

/** A sign-in error with a message that is shown to the user. */
export class AuthCallbackError extends Error {
  override name = 'AuthCallbackError';
}
