/*
 * Loads the version rules of one release channel from the server and validates them.
 * `fetchReleasePolicy` makes the request and passes the parsed JSON to `parseReleasePolicy`, which
 * builds a new object from the known fields only. Every failure ends as null, so callers never
 * handle errors.
 */
import { request } from '@/src/platform/http';
import { isVersionCode } from './release';

export type ReleaseChannel = 'apk' | 'play';

/** The versions of the app that the server supports. */
export interface ReleasePolicy {
  channel: ReleaseChannel;
  latestVersionCode: number | null;
  minSupportedVersionCode: number | null;
}

const MAX_POLICY_LENGTH = 8192;
const REQUEST_TIMEOUT_MS = 10_000;

/**
 * A missing field is undefined and fails this test, so an incomplete reply isn't mistaken for one
 * without a limit.
 */
const isVersionCodeOrNull = (value: unknown): value is number | null =>
  value === null || isVersionCode(value);

export function parseReleasePolicy(value: unknown, channel: ReleaseChannel): ReleasePolicy | null {
  if (typeof value !== 'object' || value === null) return null;
  const releasePolicy = value as Partial<Record<keyof ReleasePolicy, unknown>>;
  const { latestVersionCode, minSupportedVersionCode } = releasePolicy;
  if (!isVersionCodeOrNull(latestVersionCode) || !isVersionCodeOrNull(minSupportedVersionCode)) return null;
  // The server may leave out the channel, but a reply for the other channel is refused.
  if (releasePolicy.channel !== undefined && releasePolicy.channel !== channel) return null;
  return { channel, latestVersionCode, minSupportedVersionCode };
}

/** Asks the server which versions of the app it supports. Returns null if the request fails. */
export async function fetchReleasePolicy(
  apiUrl: string,
  channel: ReleaseChannel,
  versionCode: number,
  fetcher: typeof request = request,
): Promise<ReleasePolicy | null> {
  if (!Number.isSafeInteger(versionCode) || versionCode < 1) return null;
  try {
    const query = `channel=${channel}&versionCode=${versionCode}`;
    // Slashes at the end of `apiUrl` are removed, so the path never starts with a double slash.
    const reply = await fetcher(`${apiUrl.replace(/\/+$/, '')}/v1/releases/policy?${query}`, {
      headers: { Accept: 'application/json' },
      credentials: 'omit',
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
    if (reply.status < 200 || reply.status >= 300) return null;
    // A timeout, a failed request or invalid JSON throws inside this `try`, and the result is
    // null.
    return parseReleasePolicy(JSON.parse(await reply.text(MAX_POLICY_LENGTH)), channel);
  } catch {
    return null;
  }
}
