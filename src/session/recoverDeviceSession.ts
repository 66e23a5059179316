import { isConnectionError } from './authErrors';
import type { AuthSession } from './useAuth';

const TIMEOUT_MS = 8000;

/**
 * The session to start with. Without a connection the stored one counts, expired or not: the person stays
 * signed in and sees their data. A session that the backend refused does not.
 */
export async function recoverDeviceSession(
  source: {
    getSession(): Promise<{ data: { session: AuthSession | null }; error: unknown }>;
    readPersisted(): Promise<string | null>;
    /** Whether the answer is still wanted. */
    isCurrent(): boolean;
  },
  timeoutMs = TIMEOUT_MS,
): Promise<AuthSession | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<'no answer'>((resolve) => {
    timer = setTimeout(() => resolve('no answer'), timeoutMs);
  });
  try {
    const answer = await Promise.race([source.getSession(), silence]);
    if (!source.isCurrent()) return null;
    if (answer !== 'no answer') {
      if (answer.data.session) return answer.data.session;
      if (!isConnectionError(answer.error)) return null;
    }
  } catch (error) {
    if (!isConnectionError(error)) return null;
  } finally {
    clearTimeout(timer);
  }

  try {
    const stored = readSession(await source.readPersisted());
    return source.isCurrent() ? stored : null;
  } catch {
    return null;
  }
}

/** The session that a stored text holds, expired or not; null when it holds none. */
export function readSession(text: string | null): AuthSession | null {
  try {
    const stored: unknown = JSON.parse(text ?? 'null');
    return isSession(stored) ? stored : null;
  } catch {
    return null;
  }
}

const isText = (value: unknown) => typeof value === 'string' && value !== '';

function isSession(value: unknown): value is AuthSession {
  const session = value as Partial<AuthSession> | null;
  return (
    isText(session?.access_token) &&
    isText(session?.refresh_token) &&
    session?.token_type === 'bearer' &&
    Number.isFinite(session.expires_at) &&
    Number(session.expires_at) > 0 &&
    isText(session.user?.id)
  );
}
