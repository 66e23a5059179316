/**
 * A failure as the hosted backend's client reports it. Recognised by its shape: importing the client's
 * own classes would load all of it with the first screen.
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

/** No answer came from the backend: the session may well still be good. */
export const isConnectionError = (value: unknown) =>
  isBackendAuthError(value) && value.name === 'AuthRetryableFetchError';

/** A failed sign-in whose message is meant for the person. */
export class AuthCallbackError extends Error {
  override name = 'AuthCallbackError';
}
