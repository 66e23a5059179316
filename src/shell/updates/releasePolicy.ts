import { request } from '@/src/platform/http';
import { isVersionCode } from './release';

export type ReleaseChannel = 'apk' | 'play';

/** Which versions the server still serves; null: it doesn't say. */
export interface ReleasePolicy {
  channel: ReleaseChannel;
  latestVersionCode: number | null;
  minSupportedVersionCode: number | null;
}

const LONGEST_POLICY = 8192;
const PATIENCE_MS = 10_000;

const isCodeOrNull = (value: unknown): value is number | null => value === null || isVersionCode(value);

export function parseReleasePolicy(value: unknown, channel: ReleaseChannel): ReleasePolicy | null {
  if (typeof value !== 'object' || value === null) return null;
  const policy = value as Partial<Record<keyof ReleasePolicy, unknown>>;
  const { latestVersionCode, minSupportedVersionCode } = policy;
  if (!isCodeOrNull(latestVersionCode) || !isCodeOrNull(minSupportedVersionCode)) return null;
  if (policy.channel !== undefined && policy.channel !== channel) return null;
  return { channel, latestVersionCode, minSupportedVersionCode };
}

/** Needs no session and sends none. Whatever goes wrong means that there is no policy. */
export async function fetchReleasePolicy(
  apiUrl: string,
  channel: ReleaseChannel,
  versionCode: number,
  fetcher: typeof request = request,
): Promise<ReleasePolicy | null> {
  if (!Number.isSafeInteger(versionCode) || versionCode < 1) return null;
  try {
    const query = `channel=${channel}&versionCode=${versionCode}`;
    const reply = await fetcher(`${apiUrl.replace(/\/+$/, '')}/v1/releases/policy?${query}`, {
      headers: { Accept: 'application/json' },
      credentials: 'omit',
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    if (reply.status < 200 || reply.status >= 300) return null;
    return parseReleasePolicy(JSON.parse(await reply.text(LONGEST_POLICY)), channel);
  } catch {
    return null;
  }
}
