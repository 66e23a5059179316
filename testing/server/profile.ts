/*
 * Serves the profile, the preferences, onboarding and the deletion of an account. The data lies in
 * two rows per user, `profiles` and `user_preferences`, and `getProfile` merges them into the one
 * reply that reading, changing and onboarding share. Both rows must exist before these requests
 * run, because the code reads them without a fallback.
 */
import {
  isBoolean,
  isCurrencyCode,
  isNonBlankText,
  isNullOr,
  isOneOf,
  isTextUpTo,
  isValidMoney,
  readFields,
} from './fields';
import { addRecord } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import { readAccessToken } from './users';

function getProfile({ tables, user }: ServerCall) {
  const { userId: _, ...profile } = tables.get('profiles', user.id)!;
  // The profile is spread last, so its value wins where both rows have the same field.
  return { profile: { ...tables.get('user_preferences', user.id)!, ...profile } };
}

const isShortText = isTextUpTo(160);

export const profileRoutes: Routes = {
  'GET /v1/me': getProfile,

  'PATCH /v1/profile': (call) => {
    const optionalFields = {
      display_name: isNonBlankText(),
      avatar_url: isNullOr(isTextUpTo(2000)),
      locale: isShortText,
      timezone: isShortText,
    };
    const input = readFields(call.body, {}, optionalFields);
    const previousProfile = call.tables.get('profiles', call.user.id)!;
    // A field left out of the request keeps its old value. For the avatar, null is a real value
    // that removes it, so it is compared with `undefined`; `??` would bring the old avatar back.
    call.tables.put('profiles', {
      ...previousProfile,
      displayName: input.display_name ?? previousProfile.displayName,
      avatarUrl: input.avatar_url === undefined ? previousProfile.avatarUrl : input.avatar_url,
      locale: input.locale ?? previousProfile.locale,
      timezone: input.timezone ?? previousProfile.timezone,
    });
    return getProfile(call);
  },

  'PATCH /v1/preferences': (call) => {
    const optionalFields = {
      persona: isShortText,
      goal: isShortText,
      currency_code: isCurrencyCode,
      hide_balance: isBoolean,
    };
    const input = readFields(call.body, {}, optionalFields);
    const previousProfile = call.tables.get('user_preferences', call.user.id)!;
    // `??` replaces only null and `undefined`, so a `hideBalance` of false is saved and not
    // mistaken for a missing field.
    call.tables.put('user_preferences', {
      ...previousProfile,
      persona: input.persona ?? previousProfile.persona,
      goal: input.goal ?? previousProfile.goal,
      currencyCode: input.currency_code ?? previousProfile.currencyCode,
      hideBalance: input.hide_balance ?? previousProfile.hideBalance,
    });
    return getProfile(call);
  },

  'DELETE /v1/account': ({ tables, settings, user, headers, body }) => {
    readFields(body, { confirmation: isOneOf('DELETE') });
    const { sessionId } = readAccessToken(tables, headers.authorization?.replace(/^Bearer /i, ''))!;
    // If the session is missing, the sign-in time counts as 0, which is so long ago that the check
    // below asks for a new sign-in.
    const signedInAt = tables.get('sessions', sessionId)?.signedInAt ?? 0;
    // Both sides are in milliseconds. With `recentSignInSeconds` at 300, a sign-in 300,000 ms ago
    // is still accepted and one of 300,001 ms is not.
    if (Date.now() - signedInAt > settings.recentSignInSeconds * 1000) {
      throw new RequestError(403, 'Sign in again first', 'reauthentication_needed');
    }
    tables.removeUser(user.id);
    return { deleted: true };
  },

  /** This request can be repeated safely. */
  'POST /v1/onboarding': (call) => {
    const { tables, user, body } = call;
    const { displayName, persona, goal, currencyCode, walletName, openingBalance } = readFields(body, {
      displayName: isNonBlankText(),
      persona: isShortText,
      goal: isShortText,
      currencyCode: isCurrencyCode,
      walletName: isNonBlankText(),
      openingBalance: isValidMoney,
    });
    const preferences = tables.get('user_preferences', user.id)!;
    // Without this early return, a repeated request would add a second wallet, since `addRecord`
    // makes a new id each time. The repeat's values are ignored.
    if (preferences.onboardingCompleted) return getProfile(call);
    tables.put('profiles', { ...tables.get('profiles', user.id)!, displayName });
    tables.put('user_preferences', {
      ...preferences,
      persona,
      goal,
      currencyCode,
      onboardingCompleted: true,
    });
    addRecord(call, 'wallets', {
      name: walletName,
      kind: 'cash',
      currencyCode,
      openingBalance,
      archived: false,
    });
    return getProfile(call);
  },
};
