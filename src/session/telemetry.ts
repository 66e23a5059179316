/*
 * Sends usage events to the server and passes API requests through, reporting some successful
 * writes as user actions. Nothing is sent until `configureTelemetry` has received a token. The
 * consent and the time of the last action are shared by all callers in this module. Events and API
 * requests both use `sendWithRenewedToken`, so either can wait for a token renewal.
 */
import { readPublicConfig } from '@/src/config/publicConfig';
import { appVersion } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import { request } from '@/src/platform/http';
import type { HttpTransport } from './apiClient';
import { withRenewedToken } from './tokenRenewal';

const sendWithRenewedToken = withRenewedToken(request);

export type TelemetryEvent = 'first_open' | 'app_open' | 'meaningful_action';

const ANALYTICS_SESSION_TIMEOUT_MS = 1_800_000;
const MEANINGFUL_ACTION_INTERVAL_MS = 60_000;
/**
 * The name must end at a slash, a question mark or the end of the URL: `/v1/bills?x=1` matches,
 * `/v1/bills-old` doesn't.
 */
const meaningfulPathPattern =
  /\/v1\/(transactions|accounts|budgets|receipts|bills|keepsakes|subscriptions)([/?]|$)/;

/** Null if the user doesn't allow analytics. */
let analyticsConsent: { token: string; sessionId: string; at: number } | null = null;
let lastMeaningfulActionAt = 0;

/**
 * Each call with a token starts a new session, even if the token is the same.
 */
export function configureTelemetry(token: string | null) {
  analyticsConsent = token ? { token, sessionId: randomUuid(), at: Date.now() } : null;
  lastMeaningfulActionAt = 0;
}

/** Sends an event for the usage statistics. Errors are ignored. */
export function sendTelemetry(event: TelemetryEvent, token?: string) {
  const publicConfig = readPublicConfig();
  if (!analyticsConsent || !publicConfig || (token !== undefined && token !== analyticsConsent.token)) return;

  const now = Date.now();
  if (now - analyticsConsent.at > ANALYTICS_SESSION_TIMEOUT_MS) analyticsConsent.sessionId = randomUuid();
  // The timeout counts from the latest event, not from the start of the session. Events 20 minutes
  // apart therefore share one session id.
  analyticsConsent.at = now;
  sendWithRenewedToken(`${publicConfig.apiUrl}/v1/telemetry`, {
    method: 'POST',
    headers: { authorization: `Bearer ${analyticsConsent.token}`, 'content-type': 'application/json' },
    body: JSON.stringify({
      id: randomUuid(),
      sessionId: analyticsConsent.sessionId,
      event,
      version: appVersion,
      channel: 'unknown',
      environment: 'production',
    }),
  }).catch(() => {});
}

/** Sends a request to the REST API. Requests that change data are counted for the usage statistics. */
export const instrumentedFetch: HttpTransport = async (url, options) => {
  const reply = await sendWithRenewedToken(url, options);
  const isWriteRequest = ['POST', 'PUT', 'PATCH', 'DELETE'].includes(options?.method ?? '');
  const isSuccess = reply.status >= 200 && reply.status < 300;
  const now = Date.now();
  if (
    analyticsConsent &&
    isSuccess &&
    isWriteRequest &&
    meaningfulPathPattern.test(url) &&
    now - lastMeaningfulActionAt > MEANINGFUL_ACTION_INTERVAL_MS
  ) {
    lastMeaningfulActionAt = now;
    // Passing the request's own token lets `sendTelemetry` drop the action if the consent belongs
    // to a different token by the time the reply arrives.
    const token = getBearerToken(options?.headers);
    if (token) sendTelemetry('meaningful_action', token);
  }
  return reply;
};

/**
 * Header names may have any case. `Bearer abc` gives `abc`, and a missing header gives undefined.
 */
function getBearerToken(headers: Record<string, string> = {}) {
  const name = Object.keys(headers).find((header) => header.toLowerCase() === 'authorization');
  return name && headers[name]?.replace(/^Bearer\s+/i, '');
}
