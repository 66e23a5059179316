import { useEffect, useRef } from 'react';
import { ApiError } from './apiClient';
import { supabase, unwrapReply } from './supabase';
import { tandryApi } from './tandryApi';
import { type AuthSession, useAuth } from './useAuth';

/** Returns the phone number that must still be added to the user's account, or null. */
export function pendingPhone(user: AuthSession['user'] | undefined) {
  const phone = user?.user_metadata?.pending_phone;
  return typeof phone === 'string' && /^\+[1-9]\d{7,14}$/.test(phone) ? phone : null;
}

/** Adds the pending phone number to the user's account. */
export function PendingPhoneAttach() {
  const { session } = useAuth();
  const lastAttemptKey = useRef<string | null>(null);
  const phone = pendingPhone(session?.user);
  const owner = session?.user.id;
  const token = session?.access_token;

  useEffect(() => {
    const attemptKey = `${owner}:${phone}`;
    if (!phone || !token || !tandryApi || lastAttemptKey.current === attemptKey) return;
    lastAttemptKey.current = attemptKey;
    addPhoneToAccount(phone, token).catch(() => {
      lastAttemptKey.current = null;
    });
  }, [phone, owner, token]);

  return null;
}

async function addPhoneToAccount(phone: string, token: string) {
  await tandryApi?.accountPhone(token, { phone }).catch((error) => {
    // The app doesn't try again if the number is invalid (400) or belongs to another account (409).
    if (!(error instanceof ApiError && [400, 409].includes(error.status))) throw error;
  });
  const backend = await supabase();
  // If this request fails, the app adds the number again after its next start.
  if (backend) await unwrapReply(backend.auth.updateUser({ data: { pending_phone: null } })).catch(() => {});
}
