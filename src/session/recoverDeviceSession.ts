import { isConnectionError } from './authErrors';
import type { AuthSession } from './useAuth';

const LOAD_TIMEOUT_MS = 8000;

/** Returns the session when the app starts. While offline, this can be an expired session. */
export async function recoverDeviceSession(
  source: {
    getSession(): Promise<{ data: { session: AuthSession | null }; error: unknown }>;
    readPersisted(): Promise<string | null>;
    /** Returns false if the result is no longer needed. */
    isCurrent(): boolean;
  },
  timeoutMs = LOAD_TIMEOUT_MS,
): Promise<AuthSession | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeoutPromise = new Promise<'timeout'>((resolve) => {
    timer = setTimeout(() => resolve('timeout'), timeoutMs);
  });
  try {
    const reply = await Promise.race([source.getSession(), timeoutPromise]);
    if (!source.isCurrent()) return null;
    if (reply !== 'timeout') {
      if (reply.data.session) return reply.data.session;
      if (!isConnectionError(reply.error)) return null;
    }
  } catch (error) {
    if (!isConnectionError(error)) return null;
  } finally {
    clearTimeout(timer);
  }

  try {
    const storedSession = parseSession(await source.readPersisted());
    return source.isCurrent() ? storedSession : null;
  } catch {
    return null;
  }
}

/** Reads a session from the stored text. Returns null if the text contains none. */
export function parseSession(text: string | null): AuthSession | null {
  try {
    const storedSession: unknown = JSON.parse(text ?? 'null');
    return isSession(storedSession) ? storedSession : null;
  } catch {
    return null;
  }
}

const isNonEmptyString = (value: unknown) => typeof value === 'string' && value !== '';

function isSession(value: unknown): value is AuthSession {
  const session = value as Partial<AuthSession> | null;
  return (
    isNonEmptyString(session?.access_token) &&
    isNonEmptyString(session?.refresh_token) &&
    session?.token_type === 'bearer' &&
    Number.isFinite(session.expires_at) &&
    Number(session.expires_at) > 0 &&
    isNonEmptyString(session.user?.id)
  );
}
