import { useEffect, useRef } from 'react';
import { ApiError } from './apiClient';
import { supabase, unwrapReply } from './supabase';
import { tandryApi } from './tandryApi';
import { type AuthSession, useAuth } from './useAuth';

/** The number that still waits to be attached to the account, if it is a real one. */
export function pendingPhone(user: AuthSession['user'] | undefined) {
  const phone = user?.user_metadata?.pending_phone;
  return typeof phone === 'string' && /^\+[1-9]\d{7,14}$/.test(phone) ? phone : null;
}

/** Hands such a number to the server, once. A new access token brings the next attempt after a failure. */
export function PendingPhoneAttach() {
  const { session } = useAuth();
  const attempted = useRef<string | null>(null);
  const phone = pendingPhone(session?.user);
  const owner = session?.user.id;
  const token = session?.access_token;

  useEffect(() => {
    const attempt = `${owner}:${phone}`;
    if (!phone || !token || !tandryApi || attempted.current === attempt) return;
    attempted.current = attempt;
    attach(phone, token).catch(() => {
      attempted.current = null;
    });
  }, [phone, owner, token]);

  return null;
}

async function attach(phone: string, token: string) {
  await tandryApi?.accountPhone(token, { phone }).catch((error) => {
    // Taken, or refused for good: asking again would change nothing.
    if (!(error instanceof ApiError && [400, 409].includes(error.status))) throw error;
  });
  const backend = await supabase();
  // Best effort: the number stays pending, and the next start asks again.
  if (backend) await unwrapReply(backend.auth.updateUser({ data: { pending_phone: null } })).catch(() => {});
}
