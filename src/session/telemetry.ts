import { readPublicConfig } from '@/src/config/publicConfig';
import { appVersion } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import { request } from '@/src/platform/http';
import type { HttpTransport } from './apiClient';
import { withRenewedToken } from './tokenRenewal';

const send = withRenewedToken(request);

export type TelemetryEvent = 'first_open' | 'app_open' | 'meaningful_action';

const SESSION_TIMEOUT_MS = 1_800_000;
const MEANINGFUL_ACTION_INTERVAL_MS = 60_000;
const meaningfulPathPattern =
  /\/v1\/(transactions|accounts|budgets|receipts|bills|keepsakes|subscriptions)([/?]|$)/;

/** Null if the user has not agreed to analytics. */
let consent: { token: string; sessionId: string; at: number } | null = null;
let lastMeaningfulAction = 0;

export function configureTelemetry(token: string | null) {
  consent = token ? { token, sessionId: randomUuid(), at: Date.now() } : null;
  lastMeaningfulAction = 0;
}

/** Sends an event in the background. Errors are ignored. */
export function sendTelemetry(event: TelemetryEvent, token?: string) {
  const config = readPublicConfig();
  if (!consent || !config || (token !== undefined && token !== consent.token)) return;

  const now = Date.now();
  if (now - consent.at > SESSION_TIMEOUT_MS) consent.sessionId = randomUuid();
  consent.at = now;
  send(`${config.apiUrl}/v1/telemetry`, {
    method: 'POST',
    headers: { authorization: `Bearer ${consent.token}`, 'content-type': 'application/json' },
    body: JSON.stringify({
      id: randomUuid(),
      sessionId: consent.sessionId,
      event,
      version: appVersion,
      channel: 'unknown',
      environment: 'production',
    }),
  }).catch(() => {});
}

/** Sends a request of `tandryApi`. If it has changed the user's data, this is reported for analytics. */
export const instrumentedFetch: HttpTransport = async (url, options) => {
  const reply = await send(url, options);
  const isWrite = ['POST', 'PUT', 'PATCH', 'DELETE'].includes(options?.method ?? '');
  const isSuccess = reply.status >= 200 && reply.status < 300;
  const now = Date.now();
  if (
    consent &&
    isSuccess &&
    isWrite &&
    meaningfulPathPattern.test(url) &&
    now - lastMeaningfulAction > MEANINGFUL_ACTION_INTERVAL_MS
  ) {
    lastMeaningfulAction = now;
    const token = getBearerToken(options?.headers);
    if (token) sendTelemetry('meaningful_action', token);
  }
  return reply;
};

function getBearerToken(headers: Record<string, string> = {}) {
  const name = Object.keys(headers).find((header) => header.toLowerCase() === 'authorization');
  return name && headers[name]?.replace(/^Bearer\s+/i, '');
}
