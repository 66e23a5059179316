import { currency, filled, flag, money, nullable, oneOf, read, text } from './fields';
import { add } from './records';
import { type Call, Refusal, type Routes } from './routing';
import { tokenHolder } from './users';

function profileReply({ tables, person }: Call) {
  const { userId: _, ...profile } = tables.get('profiles', person.id)!;
  return { profile: { ...tables.get('user_preferences', person.id)!, ...profile } };
}

const short = text(160);

export const profileRoutes: Routes = {
  'GET /v1/me': profileReply,

  'PATCH /v1/profile': (call) => {
    const optional = {
      display_name: filled(),
      avatar_url: nullable(text(2000)),
      locale: short,
      timezone: short,
    };
    const given = read(call.body, {}, optional);
    const old = call.tables.get('profiles', call.person.id)!;
    call.tables.put('profiles', {
      ...old,
      displayName: given.display_name ?? old.displayName,
      avatarUrl: given.avatar_url === undefined ? old.avatarUrl : given.avatar_url,
      locale: given.locale ?? old.locale,
      timezone: given.timezone ?? old.timezone,
    });
    return profileReply(call);
  },

  'PATCH /v1/preferences': (call) => {
    const optional = { persona: short, goal: short, currency_code: currency, hide_balance: flag };
    const given = read(call.body, {}, optional);
    const old = call.tables.get('user_preferences', call.person.id)!;
    call.tables.put('user_preferences', {
      ...old,
      persona: given.persona ?? old.persona,
      goal: given.goal ?? old.goal,
      currencyCode: given.currency_code ?? old.currencyCode,
      hideBalance: given.hide_balance ?? old.hideBalance,
    });
    return profileReply(call);
  },

  'DELETE /v1/account': ({ tables, settings, person, headers, body }) => {
    read(body, { confirmation: oneOf('DELETE') });
    const { sessionId } = tokenHolder(tables, headers.authorization?.replace(/^Bearer /i, ''))!;
    const signedInAt = tables.get('sessions', sessionId)?.signedInAt ?? 0;
    if (Date.now() - signedInAt > settings.deletionSeconds * 1000) {
      throw new Refusal(403, 'Sign in again first', 'reauthentication_needed');
    }
    tables.removePerson(person.id);
    return { deleted: true };
  },

  /** Comes without an idempotency key: a second one changes nothing, and makes no second wallet. */
  'POST /v1/onboarding': (call) => {
    const { tables, person, body } = call;
    const { displayName, persona, goal, currencyCode, walletName, openingBalance } = read(body, {
      displayName: filled(),
      persona: short,
      goal: short,
      currencyCode: currency,
      walletName: filled(),
      openingBalance: money,
    });
    const preferences = tables.get('user_preferences', person.id)!;
    if (preferences.onboardingCompleted) return profileReply(call);
    tables.put('profiles', { ...tables.get('profiles', person.id)!, displayName });
    tables.put('user_preferences', {
      ...preferences,
      persona,
      goal,
      currencyCode,
      onboardingCompleted: true,
    });
    add(call, 'wallets', { name: walletName, kind: 'cash', currencyCode, openingBalance, archived: false });
    return profileReply(call);
  },
};
