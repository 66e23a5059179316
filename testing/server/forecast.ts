import type { Routes } from './routing';

export const forecastRoutes: Routes = {
  /** Works without signing in. But if there is a token, it must be valid: `call.user` throws otherwise. */
  'GET /v1/forecast/settings': (call) => ({
    ...call.settings.forecast,
    signedIn: Boolean(call.headers.authorization && call.user),
  }),
};
